/** Release checks: what was tested of the current version, and what still blocks its release. */
import { html, type Markup } from '../kit/markup.ts';
import {
  deskHead,
  hint,
  linkButton,
  note,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
  workSpace,
} from '../kit/parts.ts';
import type { ReleaseStatus } from '../records/staff-records.ts';

/**
 * Draws the release status as one page: a note on the state of the evidence, then the staging
 * checks, the flows to try and the known limits. The data is only displayed; no check runs here.
 * All three lists share one card style, and they differ in what a card carries: a result, a link
 * or a state stamp.
 */
export const releaseStatusMarkup = (release: ReleaseStatus): Markup => {
  const { version, candidate, recordedAt, evidenceCurrent, checks, journeys, knownLimits } = release;
  // This text depends on `recordedAt`, while the note's colour and heading depend on
  // `evidenceCurrent`. The two are separate values, so evidence with a recorded time can still
  // appear under the warning.
  const evidence = recordedAt
    ? `Evidence recorded ${recordedAt}`
    : 'Staging evidence is missing or belongs to different app files. Earlier test results do not verify this source.';
  const card = { className: 'staff-queue-card' };
  const list = { className: 'staff-queue-cards' };
  // Wraps a title in a heading one level below those of the note, so the cards of all three lists
  // match.
  const named = (title: string) => html`<h3>${title}</h3>`;
  // The line about publication is fixed text and does not change with the release data. Only the
  // list of checks has its own text for the empty case, since evidence may not be loaded. The
  // fingerprint at the end is left out when there is no source hash.
  return workSpace(
    [
      deskHead({
        back: { href: '#/admin', label: 'Back to Admin Desk' },
        title: 'Release checks',
        line: release.notice,
      }),
      note(
        evidenceCurrent ? 'info' : 'warning',
        stack(
          html`<h2>${evidenceCurrent ? 'Staged for your review' : 'Source needs fresh evidence'}</h2>
          <div><p>Release ${version} / ${candidate}</p>
            <p>Publication: not approved. Remaining gates below stay open until explicitly checked.</p>
            <p>${evidence}</p></div>`,
          { gap: 'tight' },
        ),
      ),
      section(
        'Staging checks',
        recordList(
          checks.map(({ title, result, scope }) =>
            recordRow({ ...card, title: named(title), line: scope, due: result }),
          ),
          { ...list, empty: 'No matching evidence is loaded.' },
        ),
      ),
      section('Try the main flows', [
        recordList(
          journeys.map(({ title, description, href, action }) =>
            recordRow({
              ...card,
              title: named(title),
              line: description,
              actions: linkButton(href, action, { small: true }),
            }),
          ),
          list,
        ),
        hint(
          'Show Sheet: edit facts directly. Phases: follow the guided process. Work: complete your own work or batches.',
        ),
      ]),
      section(
        'Known limits & release gates',
        recordList(
          knownLimits.map(({ title, state, details }) =>
            recordRow({ ...card, title: named(title), line: details, stamp: stamp(state) }),
          ),
          list,
        ),
      ),
      release.sourceHash && hint(`Source fingerprint: ${release.sourceHash}`),
    ],
    { className: 'staff-dashboard', attributes: html`data-release-status` },
  );
};
