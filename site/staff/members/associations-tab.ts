/** The bands, venues and shows that a member is linked with. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formGrid, hint, recordList, recordRow, section } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { MemberAssociation } from '../../records/member-desk-records.ts';
import { changePanel, choicePicker, explainButton, explanationForm } from './change-forms.ts';
import type { MemberView } from './desk-view.ts';

/**
 * Lists a member's links and offers a form for adding one. Removing a link goes through its row's
 * button and the explanation form between the list and that form. The order of these types
 * matters: 'event' must stay last, as readers who are not admins are offered the last one only.
 */
const linkTypes: [string, string][] = [
  ['artist', 'Band membership'],
  ['venue', 'Venue membership'],
  ['event', 'Show association'],
];

/**
 * A removal is the same 'association' intent as an addition, told apart by assigned: false. The
 * row's id joins kind and target, as in "venue:7". A link that is not editable keeps its page link
 * but loses the removal button.
 */
const row = ({ label, kind, href, editable, target }: MemberAssociation): Markup =>
  recordRow({
    attributes: html`data-id="${kind}:${target}"`,
    title: label,
    line: capitalised(kind),
    actions: [
      html`<a href="${href}">Open page / show</a>`,
      editable &&
        explainButton('remove-association', 'Review removal', {
          wish: { intent: 'association', kind, target, assigned: false },
          subject: `Remove the association with ${label}.`,
        }),
    ],
  });

export const associationsTab = (view: MemberView): Value => {
  // The picker's type has to agree with the first link type on offer: 'artist' for an admin, who
  // sees all three, and 'event' otherwise.
  const { associations = [], admin } = view.record;
  return [
    section(
      'Current associations',
      recordList(associations.map(row), { empty: 'No current page or show associations.' }),
      {
        level: 3,
      },
    ),
    explanationForm(view, 'association'),
    changePanel('association', 'Add an association', {
      body: [
        formGrid(selectField('kind', 'Link type', admin ? linkTypes : linkTypes.slice(-1))),
        choicePicker({ name: 'associationTarget', label: 'Band / venue / show', type: admin ? 'artist' : 'event' }),
        hint(
          'New membership does not grant editing, publishing or ownership. Those remain explicit Access / shared-team actions.',
        ),
      ],
      submit: 'Review association',
    }),
  ];
};
