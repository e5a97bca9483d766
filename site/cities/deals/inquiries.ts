/** Booking inquiries: anybody in Crew HQ sends a date window, and the staff decide about it. */

import { path } from '../../kit/answers.ts';
import type { Post } from '../../kit/forms/path-form.ts';
import { isChanged } from '../../kit/forms/typing.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { facts, foldList, linkButton, panel, shortFields } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { InquiriesView, InquiryRecord } from '../../records/deal-records.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { webLink } from '../shared/web-link.ts';

/**
 * Takes in booking inquiries and shows them as a list, where staff get a decision form under each
 * one. Both forms go to the same path, but only the decision form carries an action, along with
 * the record's id and revision. The check in the rules goes by that action and compares it with
 * what was entered. Once an inquiry has a show, a link to the show replaces its decision form.
 */
const inquiryForm = (): Markup =>
  kit.form(
    '/booking',
    [
      kit.select('type', 'Inquiry type', ['local band', 'touring act', 'agent']),
      kit.input('title', 'Artist or tour name', '', 'text', true),
      shortFields([
        kit.input('first', 'First date', '', 'date', true),
        kit.input('last', 'Last date', '', 'date', true),
      ]),
      kit.input('city', 'From'),
      kit.input('music', 'Music link', '', 'url'),
      kit.input('website', 'Website or press kit', '', 'url'),
      kit.area('routing', 'Routing and availability details'),
      kit.area('needs', 'Bill or production needs'),
    ],
    'Submit inquiry',
  );

/**
 * The first part is sent as the action; the second is the label, which checkDecision also quotes
 * in its message. The status of a held inquiry is "held" but its action is "hold", so decisionForm
 * has to translate it.
 */
const decisions = [
  ['reviewing', 'Reviewing'],
  ['hold', 'Hold date'],
  ['declined', 'Decline'],
  ['create', 'Create private show request'],
] as const;

/** The form starts with the present decision, so that saving a note does not change it. */
const decisionForm = ({ id, revision, data }: InquiryRecord, view: InquiriesView): Markup =>
  kit.form(
    '/booking',
    [
      kit.select(
        'action',
        'Decision',
        decisions.filter(([action]) => view.admin || action !== 'hold'),
        data.status === 'held' ? 'hold' : data.status,
      ),
      kit.input('day', 'Date to hold or request', data.holdDate, 'date'),
      view.admin && [
        kit.select(
          'venueId',
          'Venue for hold',
          [['', 'Choose venue'], ...view.venues.map(({ id, name }) => [id, name] as const)],
          data.hold?.venueId,
        ),
        kit.input('expires', 'Hold expires', data.hold?.expires, 'date'),
      ],
      kit.input('followUp', 'Follow-up date', data.followUp, 'date'),
      kit.people('lead', 'Show lead (optional)', view.members),
      kit.area('staffNotes', 'Private staff notes', data.staffNotes),
    ],
    'Save booking decision',
    { id, revision },
  );

/** What is entered in these fields is only saved with certain decisions. */
const bound: [name: string, words: string, ...actions: string[]][] = [
  ['lead', 'the show lead', 'create'],
  ['venueId', 'the venue', 'hold', 'create'],
  ['expires', 'the expiry', 'hold'],
];

/**
 * Stops a decision that has no use for something the staff entered. A lead picked together with
 * "declined" gives: Choose “Create private show request” as the decision, or clear the show lead.
 */
const checkDecision = ({ form, body }: Post): void => {
  // The value is tested before the element is looked up. Only admins get the venue and expiry
  // fields, and for others the lookup would find no element to compare.
  for (const [name, words, ...actions] of bound) {
    // A venue and an expiry that were not changed are those of the present hold.
    const isEntered = body[name] && isChanged(form.elements.namedItem(name) as Element);
    // The message names only the first action of an entry, so the order in the list above matters:
    // a venue fits both a hold and a new show, and the message suggests the hold.
    const needed = decisions.find(([action]) => action === actions[0])?.[1];
    if (isEntered && !actions.includes(String(body.action)))
      throw new Error(`Choose “${needed}” as the decision, or clear ${words}.`);
  }
};

const inquiryFold = (record: InquiryRecord, view: InquiriesView): Markup => {
  const { submitter, data } = record;
  // The label serves as the link's text and as the name of the fact. Where webLink returns
  // nothing, the address goes among the facts; otherwise it becomes a button.
  const links = Object.entries({ 'Music link': data.music, Website: data.website });
  // This is built for every reader, but drawn further down only for staff.
  const decision: Value = data.showId
    ? buttonRow(linkButton(path`#/production/${data.showId}`, 'Open show request'))
    : decisionForm(record, view);
  return recordFold(
    record.id,
    [data.title],
    [
      facts([
        ['Date window', `${dayLabel(data.first)} to ${dayLabel(data.last)}`],
        ['Type', capitalised(data.type)],
        ['From', data.city],
        ['Routing', data.routing],
        ['Needs', data.needs],
        // An unsafe address is shown as plain text.
        ...links.filter(([label, address]) => !webLink(address, label)),
        view.staff && ['Submitted by', submitter ? `@${submitter.username}` : 'Account unavailable'],
        view.staff && ['Staff notes', data.staffNotes],
      ]),
      buttonRow(links.map(([label, address]) => webLink(address, label, 'pill small'))),
      view.staff && decision,
    ],
    { stamp: kit.badge(data.status) },
  );
};

/**
 * The staff flag changes the heading here and adds lines inside each fold; the list itself is
 * drawn just as it arrives in the view.
 */
export const bookingInquiries: StaffTool<InquiriesView> = {
  draw: (view) => [
    kit.top('Booking inquiries', 'Share a date window and what the show needs.'),
    panel('New inquiry', inquiryForm()),
    panel(
      view.staff ? 'Booking inbox' : 'My inquiries',
      foldList(
        view.records.map((record) => inquiryFold(record, view)),
        { empty: 'No inquiries yet.' },
      ),
    ),
  ],
  // An inquiry has no action in its body, so only decisions are checked. The words "as the
  // decision" among the refusals also stand in the message that checkDecision throws, so the two
  // have to be reworded together.
  rules: () => [{ when: ({ body }) => body.action, convert: checkDecision }],
  refusals: {
    'as the decision': 'action',
    'The last date': 'last',
    'These dates have passed': 'last',
    'Choose the date': 'day',
    'Choose a date': 'day',
    'This date has passed': 'day',
    'Choose a venue': 'venueId',
    'is reserved for another show': 'venueId',
    'Choose an expiry': 'expires',
  },
};
