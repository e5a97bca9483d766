/** The brief as a form: for a new offer, and for an amendment. */
import { input, longChoice } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formGrid, hint } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import type { PayoutTerms } from '../../records/payout-records.ts';
import type { PhotoBrief, PhotographyList } from '../../records/photography-records.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import { memberChoices, neededLine, passage, personField, showChoices } from '../shared/media-desk.ts';
import { form } from './photo-desk.ts';

/**
 * With no `terms` the same fields serve as an empty offer; with the present terms they become a
 * filled-in amendment. The two clock times are shown through `clockText` and edited as plain text,
 * and `withTerms` reads them back when the form is sent, so the names `shootStart` and `shootEnd`
 * must match there.
 */
export const termsFields = (
  contacts: readonly WorkPerson[],
  terms: Partial<PhotoBrief> & PayoutTerms = {},
): Markup[] => [
  neededLine('shootStart', 'Shoot starts · e.g. 6 PM', 20, clockText(terms.shootStart), '6:00 PM'),
  neededLine('shootEnd', 'Shoot ends · e.g. 10 PM', 20, clockText(terms.shootEnd), '10:00 PM'),
  neededLine('area', 'Allowed access area', 300, terms.area, 'Name the permitted locations'),
  input('due', 'Delivery deadline', terms.due, 'date', html`required`),
  passage('restrictions', 'Venue rules / photo-pit limits', terms.restrictions, 1500),
  passage('brief', 'What to capture', terms.brief, 3000),
  passage('deliverables', 'What to deliver / formats and amount', terms.deliverables, 1500),
  passage('compensation', 'Compensation or agreed benefit', terms.compensation, 1000),
  passage('uses', 'Requested image uses · creator chooses permission separately', terms.uses, 1500),
  neededLine('credit', 'How the photographer must be credited', 500, terms.credit),
  personField('contactId', 'K.X contact', memberChoices(contacts), terms.contactId),
  payoutEditor(terms, true, { explicit: true, legend: 'Offered pay' }),
];

/**
 * `contacts` must belong to `show`, the preselected one; when another show is chosen, `followShow`
 * refills the `contactId` list. On sending, `offered` keeps only the show, owner, title and expiry
 * beside `terms`. A new field added here therefore arrives inside `terms` unless `offered` names
 * it too.
 */
export const offerForm = ({ shows, photographers }: PhotographyList, show: string, contacts: WorkPerson[]) => {
  const fields = formGrid([
    longChoice('eventId', 'Show', showChoices(shows), show),
    personField('owner', 'Photographer', memberChoices(photographers)),
    neededLine('title', 'Assignment name', 160),
    input('expires', 'Offer reply deadline / optional', '', 'date'),
    termsFields(contacts),
  ]);
  const promise = hint(
    'Sending creates an offer. The photographer must accept, then show staff confirms the specific access. This grants no other staff or venue access.',
  );
  // The name `offer` selects the rule in `photoForms`, and `/offer` is relative to `base`, which
  // is put in front on sending.
  return form('offer', [fields, promise], 'Send photo offer', { to: '/offer', long: true });
};
