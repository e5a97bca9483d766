/** All effects of a merge, and the form that performs it. */

import { path } from '../../kit/answers.ts';
import { consent, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import {
  cluster,
  dotted,
  emptyLine,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { MergePreview, ReviewState, Side } from '../../records/merge-records.ts';
import { storedValue } from '../shared/staff-words.ts';
import { decisionReason, recordButton, recordForm, sendButton, separateForm } from './record-parts.ts';

/**
 * Turns a merge preview and the review state into one block of markup. `impactPanel` puts both
 * records side by side through `identityCard`, then lists the totals per table, the conflicting
 * fields, the form for choosing values and the merge form, and ends with the way to keep the
 * records apart. The form hooks in the markup name what each form does; nothing here sends or
 * stores data. `labelled` serves both the totals and the counts of each single record, so the two
 * use the same words for a table.
 */
const tableLabels = new Map(
  Object.entries({
    content: 'Content and show links',
    profiles: 'Profile links',
    band_pages: 'Band pages',
    associations: 'Memberships',
    follows: 'Follows',
    saves: 'Saved shows',
    attendance: 'Attendance',
    ratings: 'Venue ratings',
    redemptions: 'Reward records',
    reactions: 'Reactions',
    reaction_activity: 'Reaction dates',
    shared_photo_settings: 'Featured photos',
    shared_photo_reposts: 'Photo reposts',
    band_metric_history: 'Monthly metrics',
    band_metric_edits: 'Metric history',
    workspace_shows: 'Show sheets',
    workspace_tasks: 'Assignments',
    agency_records: 'Production records',
    settings: 'Credits, posts and settings',
    access_grants: 'Scoped access',
    access_invitations: 'Invitations',
    permissions: 'Existing permissions',
    band_requests: 'Band requests',
    page_requests: 'Page requests',
  }),
);

/**
 * A table without a label keeps its raw key, so its count still shows. For example, `{ follows: 3,
 * other: 1 }` becomes `[['Follows', 3], ['other', 1]]`.
 */
const labelled = (rows: Record<string, number>): [label: string, count: number][] =>
  Object.entries(rows).map(([table, count]) => [tableLabels.get(table) ?? table, count]);

/**
 * Draws one record of the pair. The record, its related shows and its linked counts are all read
 * with the same `side`, so one card never mixes the two records. Fallback texts use `||`, so an
 * empty string counts as not recorded, just like a missing value.
 */
const identityCard = (preview: MergePreview, side: Side): Markup => {
  const { name, location, date, sources, updated, genres, links } = preview[side];
  // Inside this callback `date` is the date of the show and hides the date of the record itself.
  const shows = preview.relatedShows[side].map(({ id, title, date }) =>
    recordRow({ title: `${title} · ${dayLabel(date)}`, href: path`#/staff-show/${id}/manage` }),
  );
  // Only links that pass `httpsAddress` are drawn, and the check before it leaves out the whole
  // cluster when none pass. The closing hint joins each label with its number, so `['Follows', 3]`
  // reads "Follows 3".
  return panel(
    '',
    [
      html`<div><p class="eyebrow">${side === 'keep' ? 'Keep record' : 'Merge record'}</p><h3>${name}</h3>
        ${hint(dotted(location || 'Location not recorded', dayLabel(date)))}</div>`,
      facts([
        ['Record / source IDs', sources.map((source) => html`<div>${source}</div>`)],
        ['Last update', updated || 'Not recorded'],
        ['Genres', genres.join(' · ') || 'Not recorded'],
      ]),
      links.some(httpsAddress) &&
        cluster(links.filter(httpsAddress).map((link) => outsideLink(link, 'Artist / source link'))),
      section('Linked shows', recordList(shows, { empty: 'No direct linked shows found.' }), { level: 4 }),
      hint(dotted(...labelled(preview.linked[side]).map((row) => row.join(' ')))),
    ],
    { attributes: html`data-record-side="${side}"` },
  );
};

/** "doorsTime" becomes "doors time". */
const fieldWords = (field: string): string => field.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

/**
 * A combined field needs no decision, so its line says so and the field gets no select in the form
 * below. For the others the line states the default that the form starts from.
 */
const conflictRow = ({ field, keep, merge, combined }: MergePreview['conflicts'][number]): Markup =>
  recordRow({
    title: fieldWords(field),
    line: combined ? 'Lists are combined.' : 'Kept record wins unless changed in the comparison below.',
    body: html`<div class="record-sides"><p>Keep: ${storedValue(keep)}</p><p>Merge: ${storedValue(merge)}</p></div>`,
  });

/**
 * The first entry of each pair is the value that the form sends, the second is what staff read.
 * The value 'keep' must stay, because it is also the fallback for a field without a choice.
 */
const sides = [
  ['keep', 'Use kept record'],
  ['merge', 'Use merging record'],
] as const;

/**
 * The names come from the preview and the ids from the state, so both must describe the same pair.
 * Otherwise the merge form would name one record while its key belongs to another.
 */
export const impactPanel = (preview: MergePreview, { kind, keepId, mergeId, choices }: ReviewState): Markup => {
  // The order of the ids counts: "a1 b2" and "b2 a1" are different keys, so swapping the kept
  // record also gives the forms new keys.
  const about = `${keepId} ${mergeId}`;
  // Of three conflicts with one combined, the fold is marked with 3 but the form offers two
  // selects.
  const open = preview.conflicts.filter(({ combined }) => !combined);
  const counts = labelled(preview.counts).map(
    ([label, count]) => html`<li>${label} · ${counted(count, 'record change')}</li>`,
  );
  // The fold with the field values starts open once the state holds a choice, so that it does not
  // close when the panel is drawn again with the updated preview. The negative tabindex lets a
  // script focus the section while the Tab key passes over it.
  return section(
    'Review the impact',
    [
      html`<div class="record-sides">${identityCard(preview, 'keep')}${identityCard(preview, 'merge')}</div>`,
      section('Relationships affected', html`<ul class="record-counts">${counts}</ul>`, { level: 3 }),
      html`<p>${preview.collisions} overlapping relationship(s). A person keeps one follow, save or attendance credit per event. Both original records remain in the private merge journal; earned sticker awards are retained.</p>`,
      foldList([
        fold('Conflicting fields', recordList(preview.conflicts.map(conflictRow), { empty: 'No fields conflict.' }), {
          due: preview.conflicts.length,
        }),
        fold(
          'Choose field values',
          recordForm(
            'choices',
            about,
            open.length
              ? formGrid(
                  open.map(({ field }) =>
                    selectField(`choice:${field}`, fieldWords(field), sides, choices[field] ?? 'keep'),
                  ),
                  { columns: 3 },
                )
              : emptyLine('There is nothing to choose between.'),
            sendButton('Update impact preview'),
          ),
          { open: Object.keys(choices).length > 0 },
        ),
      ]),
      note('info', preview.recovery),
      panel(
        '',
        recordForm(
          'merge',
          about,
          [
            decisionReason(),
            consent(
              'confirmSame',
              `These are the same real entity${kind === 'event' ? ' and the same dated occurrence' : ''}. I reviewed the effects above.`,
            ),
            facts([['Record to keep', html`<strong>${preview.keep.name}</strong>`]]),
            statusLine('', { attributes: html`data-record-waits` }),
          ],
          [submitButton('Merge reviewed records'), recordButton('cancel', 'Cancel review')],
        ),
      ),
      foldList([fold('These are different entities', stack(separateForm(keepId, mergeId)))]),
    ],
    { attributes: html`data-record-impact tabindex="-1"` },
  );
};
