/** Explains a crew member's reliability score, which the server computes. */

import type { Api } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ReliabilityAnswer, ReliabilityScore } from '../../records/reliability-records.ts';
import { crewScore } from './crew-score.ts';

/**
 * Lower-cases a stored text and turns each run of characters that are neither letters nor digits
 * into one space: "Late_load-in" becomes "late load in", and "2026-05-08" becomes "2026 05 08". A
 * missing text gives an empty string, which the caller filters out.
 */
const plainWords = (text = ''): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

export const reliabilityPanel = (record: ReliabilityScore | null | undefined, kind = 'staff'): Markup => {
  // The loose comparison catches a missing record as well as an undefined or null score, but lets
  // 0 through, which is shown as 0/100.
  if (record?.score == null) return nothing;
  const { score, completed, tasks, early, onTime, late, worked, incidentDetails } = record;
  const incidents = incidentDetails.map(({ date, impact, title }) =>
    [date, impact, title].map(plainWords).filter(Boolean).join(' '),
  );
  const { completion, timing, shifts } = crewScore;
  return html`<details class="panel reliability-panel">
    <summary>${kind} reliability · ${score}/100</summary>
    <p class="muted small">
      ${completion}% completion · ${timing}% timing · ${shifts}% shift incidents.
      ${completed} of ${tasks} tasks turned in · ${early} early · ${onTime} on time · ${late} late · ${worked} shifts worked.
    </p>
    <h3>incidents</h3>
    ${incidents.length ? html`<ul>${incidents.map((incident) => html`<li>${incident}</li>`)}</ul>` : html`<p class="muted small">no scored incidents</p>`}
  </details>`;
};

/** The panel of a member, or of the reader. Empty if there is no score, or if it does not load. */
export const loadReliability = async (api: Api, username?: string): Promise<Markup> => {
  // URLSearchParams encodes the name, so a character such as "&" stays part of it.
  const whose = username ? `?${new URLSearchParams({ username })}` : '';
  const answer = await api<ReliabilityAnswer>(`/staff-reliability${whose}`).catch(() => undefined);
  return reliabilityPanel(answer?.reliability);
};
