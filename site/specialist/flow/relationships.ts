/** One band or venue: its contact, its owner in the crew, and notes from each show. */

import { personOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { input, required, selectField } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, formGrid, panel, recordList, recordRow, section, split } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { RosterRelationship } from '../../records/flow-records.ts';
import { card, choice, datedLabel, factRows, form, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * The form has a filter mode and no address of its own, because it changes which record is shown
 * and saves nothing. The record list belongs to the current roster, which is why `mount` reacts as
 * soon as the roster changes.
 */
const chooser = ({ kind, id, entities }: RosterRelationship): Markup =>
  form(
    '',
    [
      choice('type', 'Roster', { artist: 'Bands and artists', venue: 'Venues' }, kind),
      choice('id', 'Record', [['', 'Choose a record'], ...entities.map(({ id, name }) => [id, name] as const)], id),
    ],
    'Open record',
    { mode: 'roster-filter', inline: true },
  );

/**
 * Offers come before notes, each in the order received. The reply date and the follow-up link are
 * left out where an offer or note has none.
 */
const showRow = ({ href, title, date, offers, notes }: RosterRelationship['shows'][number]): Markup =>
  recordRow({
    href,
    title,
    due: datedLabel(date),
    body: [
      offers.map(
        ({ href, status, expires }) =>
          html`<p>${dotted(html`<a href="${href}">${capitalised(status)}</a>`, expires && `Reply by ${datedLabel(expires)}`)}</p>`,
      ),
      notes.map(
        ({ note, by, at, next }) => html`<div class="flow-note">
          <p class="as-typed">${note}</p>
          <small>${dotted(by, datedLabel(at), next && html`<a href="${path`#/assignment/${next}`}">Open follow-up</a>`)}</small>
        </div>`,
      ),
    ],
  });

const recordPage = (view: RosterRelationship): Value => {
  const { kind: type, id: entity, name, profile, people, shows, assignable } = view;
  // The profile, note and follow-up forms share one address and differ by `action`. Each names its
  // record by `type` and `entity`, and the key joins the two, such as `venue:12`, because an id
  // alone would not say which roster it belongs to.
  const write = (data: Record<string, string | number>, fields: Value, label: string) =>
    form('relationships', fields, label, { data: { type, entity, ...data }, key: `${type}:${entity}` });
  // A function and not a constant, because the note form and the follow-up form each need their
  // own select. The empty first choice together with `required` makes the sender pick a show.
  const related = (): Markup =>
    selectField(
      'eventId',
      'Related show',
      [['', 'Choose a show'], ...assignable.map(({ id, title }) => [id, title] as const)],
      '',
      {
        attributes: required,
      },
    );
  // A record may have no profile yet. The fields then start empty, and the form below sends
  // revision 0.
  const preferences = formGrid([
    input('channel', 'Preferred way to reach them', profile?.channel, 'text', html`maxlength="240"`),
    searchableSelect('owner', 'Relationship owner', personOptions(people), {
      value: profile?.ownerId ?? '',
      placeholder: 'Name or @username',
    }),
  ]);
  const history = section(
    'Shows and conversations',
    recordList(shows.map(showRow), { empty: 'No linked show history in your scope.' }),
  );
  const followUp = [related(), input('due', 'Follow up by', '', 'date', required), words('note', 'What needs doing?')];
  // Contact preferences are shown to everyone who can open the record, but the form to change them
  // needs `view.global`. Notes and follow-ups depend on `assignable` instead: with no show to
  // attach them to, both forms are left out and the history takes the full width.
  return [
    panel(name, [
      chooser(view),
      factRows({ 'Preferred contact': profile?.channel ?? '', 'Relationship owner': profile?.owner ?? '' }),
      view.global &&
        card(
          'Edit contact preferences',
          write({ action: 'profile', revision: profile?.revision ?? 0 }, preferences, 'Save contact preferences'),
        ),
    ]),
    assignable.length
      ? split(history, [
          panel(
            'Record a useful detail',
            write({ action: 'note' }, [related(), words('note', 'Detail for the next promoter')], 'Save show note'),
          ),
          card('Assign a follow-up', write({ action: 'follow-up' }, followUp, 'Create follow-up')),
        ])
      : history,
  ];
};

export const relationships: FlowTool<RosterRelationship> = {
  // Without a chosen record there is only the chooser, so both pages contain the select that
  // `mount` looks up.
  draw: (view) => (view.id ? recordPage(view) : panel('Find a relationship', chooser(view))),
  mount({ surface, signal, filter }) {
    const roster = surface.querySelector('select[name=type]') as HTMLSelectElement;
    // Typing is forgotten first, while the old form is still on the page, and only then is the
    // view changed. Just the roster is passed on, since the record chosen before comes from the
    // other roster's list.
    const turn = (): void => {
      forgetTyping(roster.form as Element);
      void filter({ type: roster.value });
    };
    roster.addEventListener('change', turn, { signal });
  },
};
