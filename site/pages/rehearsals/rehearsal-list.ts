/** A band's rehearsals: those to come, those being planned, and those that are over. */
import { html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { linkButton, recordList, recordRow, section, sectionHead, tabs } from '../../kit/parts.ts';
import type { BandRehearsalList, RehearsalSummary } from '../../records/rehearsal-records.ts';
import { phaseStamp, rehearsalsAddress, slotLabel } from './rehearsal-words.ts';

/**
 * The three groups of `list` go through one row builder, each with its own text for an empty
 * group, so a change to `rows` shows in every section.
 */
export const listMarkup = (band: string, list: BandRehearsalList): Markup => {
  // A blank title falls back to a fixed text, so the link can still be read. A poll without an
  // event has no slot, and its row then gets no time line.
  const rows = (polls: readonly RehearsalSummary[], empty: string) =>
    recordList(
      polls.map((poll) =>
        recordRow({
          title: poll.title || 'Untitled rehearsal',
          href: rehearsalsAddress(band, { poll: poll.id }),
          line: poll.event && slotLabel(poll.event.slot),
          stamp: phaseStamp(poll),
        }),
      ),
      { empty },
    );
  const plan = linkButton(rehearsalsAddress(band, { new: '1' }), 'Plan a rehearsal', { kind: 'primary' });
  // Each tab leads to the same page for another band, without a query, so switching drops the open
  // poll and the page number.
  const bands = list.bands.map(({ id, name }) => ({ href: rehearsalsAddress(id), label: name, current: id === band }));
  const pages = pager({
    hash: rehearsalsAddress(band, { page: String(list.page) }),
    more: list.more,
    previous: 'Newer rehearsals',
    next: 'Older rehearsals',
  });
  // The tabs are built only from two bands on. The pager stands inside History, below the past
  // rehearsals.
  return html`${sectionHead('Rehearsals', { actions: list.manage && plan })}
    ${bands.length > 1 && tabs('Switch band', bands, { level: 2 })}
    ${section('Next rehearsal', rows(list.upcoming, 'No rehearsal scheduled.'), { level: 3 })}
    ${section('Availability requests', rows(list.requests, 'No availability requests.'), { level: 3 })}
    ${section('History', [rows(list.past, 'No past rehearsals.'), pages], { level: 3 })}`;
};
