/** Release checks: what was tested of the present version, and what still stands in its way. */
import { html, type Markup } from '../kit/markup.ts';
import './release-status.css';

/** `GET /admin/release`. */
export interface ReleaseStatus {
  notice: string;
  /** The evidence belongs to the very files that are served. */
  evidenceCurrent: boolean;
  version: string;
  candidate: string;
  recordedAt?: string;
  checks: { title: string; result: string; scope: string }[];
  journeys: { title: string; description: string; href: string; action: string }[];
  knownLimits: { title: string; state: string; details: string }[];
  sourceHash: string;
}

const cards = (title: string, items: readonly Markup[], none = ''): Markup =>
  html`<h2>${title}</h2>${items.length || !none ? html`<div class="staff-queue-cards">${items}</div>` : html`<p>${none}</p>`}`;

const card = (title: string, body: Markup): Markup =>
  html`<article class="staff-queue-card"><h3>${title}</h3>${body}</article>`;

export const releaseStatusMarkup = (release: ReleaseStatus): Markup => {
  const { version, candidate, recordedAt, evidenceCurrent, checks, journeys, knownLimits } = release;
  return html`<section class="staff-dashboard" data-release-status>
    <a class="pill" href="#/admin">Back to Admin Desk</a><h1>Release checks</h1><p>${release.notice}</p>
    <section class="panel release-attention"><h2>${evidenceCurrent ? 'Staged for your review' : 'Source needs fresh evidence'}</h2>
      <p>Release ${version} / ${candidate}</p>
      <p>Publication: not approved. Remaining gates below stay open until explicitly checked.</p>
      <p>${
        recordedAt
          ? `Evidence recorded ${recordedAt}`
          : 'Staging evidence is missing or belongs to different app files. Earlier test results do not verify this source.'
      }</p></section>
    ${cards(
      'Staging checks',
      checks.map(({ title, result, scope }) => card(title, html`<p>${result}</p><p class="muted">${scope}</p>`)),
      'No matching evidence is loaded.',
    )}
    ${cards(
      'Try the main flows',
      journeys.map(({ title, description, href, action }) =>
        card(title, html`<p>${description}</p><a class="pill" href="${href}">${action}</a>`),
      ),
    )}
    <p>Show Sheet: edit facts directly. Phases: follow the guided process. Work: complete your own work or batches.</p>
    ${cards(
      'Known limits & release gates',
      knownLimits.map(({ title, state, details }) =>
        card(title, html`<p class="stamp">${state.replaceAll('_', ' ')}</p><p>${details}</p>`),
      ),
    )}
    <p class="muted small">Source fingerprint: ${release.sourceHash}</p></section>`;
};
