/** Offers to partners: each is addressed to one person, who answers it in their offers inbox. */
import { partnerTrades, partnerTypes } from '../../site/operations/shared/channels.ts';
import type { AgencyRecord, PartnerData, PartnerStatus } from '../../site/records/operations-records.ts';
import type { PayoutTerms } from '../../site/records/payout-records.ts';
import type { VendorSetup } from '../../site/records/show-day-records.ts';
import type { AgreementVersion } from '../../site/records/vendor-records.ts';
import { type Account, isHere } from '../account/people.ts';
import { confirmedLineup, isOut } from '../booking/offers.ts';
import { personName, qualifiesOf } from '../crew/crew-members.ts';
import { payoutFrom } from '../money/payout.ts';
import { noteActivity, type ShowAtWork } from '../production/productions.ts';
import {
  type Attached,
  changeRow,
  fieldsFrom,
  read,
  type Sent,
  type ShowRow,
  saveRow,
} from '../server/desk-records.ts';
import { digest, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { assignmentHref, tellPeople } from './desk-news.ts';
import { checkStillOn } from './show-facts.ts';

/**
 * The payout terms sit together under pay, and the two files are kept as attachments.
 * partnerRecord turns them back into the flat fields of PartnerData.
 */
export interface Partner extends ShowRow, Omit<PartnerData, keyof PayoutTerms | 'attachmentId' | 'stagePlotFile'> {
  /** The recipient's account, or empty. */
  owner: string;
  /**
   * The account that first made the offer. Later saves by others keep it.
   */
  by: string;
  /**
   * Empty for types other than flyer_artist and photographer, which savePartner stores without
   * pay.
   */
  pay: PayoutTerms;
  /** Rises whenever the offer is made again. */
  version: number;
  attachment?: Attached | undefined;
  plotFile?: Attached | undefined;
  /** When a band last sent its production details. */
  advancedAt?: string | undefined;
  /** A vendor's arrival on the day. */
  arrivedAt?: string | undefined;
  setup?: Partial<VendorSetup> | undefined;
  setupShared?: boolean | undefined;
  /** The application that a vendor's offer answers, and every set of terms that was offered. */
  applicationId?: string | undefined;
  versions?: AgreementVersion[] | undefined;
}

export const stores = () => ({ partners: new Map<string, Partner>() });

/** An offer that nobody answered lapses after its last day. */
export const partnerState = (town: Town, { status, expires }: Pick<Partner, 'status' | 'expires'>): PartnerStatus =>
  status === 'offered' && expires && expires < town.clock.day() ? 'expired' : status;

/** Whether the recipient has accepted. */
export const isEngaged = ({ status }: Pick<Partner, 'status'>): boolean =>
  status === 'accepted' || status === 'confirmed';

/** Whether this offer represents its band: it was accepted, and the band is still on the show. */
export const standsForBand = (town: Town, partner: Partner): boolean => {
  const show = town.shows.get(partner.show);
  // An empty band means that the offer concerns no band. An offer whose show is gone stands for
  // nobody.
  return isEngaged(partner) && partner.band !== '' && show !== undefined && !isOut(town, show, partner.band);
};

/** Paid work, for which its recipient may ask other pay. */
export const isPaidOffer = ({ pay }: Pick<Partner, 'pay'>): boolean => Boolean(pay.expectedPayout);

/**
 * An unknown account and one that is not here get the same refusal, so callers can use the result
 * without another check.
 */
export const assignableFrom = (town: Town, id: string): Account => {
  const account = town.accounts.get(id);
  return account && isHere(account) ? account : refuse(400, 'Choose a member who can be given work.');
};

/**
 * There is no “expired” among the statuses because it is not stored: partnerState works it out
 * from the expiry day.
 */
const partnerFields = {
  type: read.choice(partnerTypes, 'Choose a partner type.'),
  title: read.needed(read.line, 'Give the offer a name.'),
  status: read.choice(['offered', 'accepted', 'declined', 'confirmed', 'cancelled'], 'Choose a status.'),
  owner: read.line,
  band: read.line,
  expires: read.day,
  due: read.day,
  brief: read.text,
};

/** Empty answers, for another recipient than the one who gave the earlier ones. */
const unanswered = () => ({
  answer: '',
  delivery: '',
  arrival: '',
  technical: '',
  stagePlot: '',
  questions: [],
  attachment: undefined,
  plotFile: undefined,
  advancedAt: undefined,
  arrivedAt: undefined,
  setup: undefined,
  setupShared: undefined,
  applicationId: undefined,
  versions: undefined,
});

/** Digest of the terms that a recipient accepts. */
const termsOf = ({ type, band, due, brief, pay }: Pick<Partner, 'type' | 'band' | 'due' | 'brief' | 'pay'>): string =>
  digest([type, band, due, brief, pay.expectedPayout ?? null, pay.payoutRate ?? null]);

/** Saves the desk's form. Refuses to confirm somebody on terms that they have not accepted. */
export const savePartner = (work: ShowAtWork, before: Partner | undefined, sent: Sent): Partner => {
  const { town, account, show } = work;
  if (sent.status === 'expired')
    refuse(400, 'This offer has expired. Offer it again with a later expiry, or cancel it.');
  // Besides narrowing the status type, the copy holds the earlier values for the comparisons that
  // follow the save.
  const was = before && {
    ...before,
    status: before.status as Exclude<PartnerStatus, 'expired'>,
  };
  const { owner, ...fields } = fieldsFrom(sent, partnerFields, was);
  const { type, status, band, title } = fields;
  // False for a new offer too, since there is no earlier owner. Such an offer therefore never
  // counts as answered.
  const isSamePerson = owner === was?.owner;
  // The payment method belongs to the person, so it is not carried over to another recipient.
  const held = isSamePerson ? was.pay : { ...was?.pay, paymentMethod: undefined };
  const pay = type === 'flyer_artist' || type === 'photographer' ? { ...held, ...payoutFrom(sent) } : {};
  // Title, expiry and payment method are not part of the terms, so changing them keeps the answer
  // valid. Changing the brief, the due day or the payout does not.
  const isAsAnswered = isSamePerson && termsOf({ ...fields, pay }) === termsOf(was);
  const trade = partnerTrades[type];
  // Checked only when the recipient or the type changes, so an older offer can still be edited
  // after its holder loses a qualification. A type without a trade takes any member who can be
  // given work.
  if (owner && !(isSamePerson && type === was.type)) {
    const trades = qualifiesOf(town, assignableFrom(town, owner));
    if (trade && !trades.includes(trade))
      refuse(400, `${personName(town, owner)} is not verified as a ${type.replace('_', ' ')}.`);
  }
  // Only a newly chosen band is checked, so a band that has since left the lineup does not block
  // other edits.
  if (band && band !== was?.band && !confirmedLineup(town, show).includes(band))
    refuse(400, 'Choose one of the confirmed bands.');
  // Cancelling skips both branches and is possible from any status.
  if (status === 'offered') {
    checkStillOn(town, show.id);
    if (!owner) refuse(400, 'Choose who receives this offer.');
    if (partnerState(town, fields) === 'expired') refuse(400, 'This expiry has passed. Choose a later one.');
  } else if (status !== 'cancelled') {
    // The desk cannot answer for the recipient: it may keep the present status, or confirm an
    // offer that was accepted. Setting an offered one to accepted is refused; accepted to
    // confirmed passes if the terms are the same.
    const isReached = was && (status === 'confirmed' ? isEngaged(was) : status === was.status);
    if (!isReached) refuse(400, 'The recipient answers an offer before it is confirmed.');
    if (!isAsAnswered) refuse(400, 'New terms or a new recipient need a new answer. Set the status to offered.');
  }

  // Answers, files and arrival stay with the person who gave them. They are spread first into the
  // saved row, so the form's fields win over them.
  const returned = isSamePerson && before ? before : unanswered();
  // The booth of a lapsed offer may have gone to another vendor, so clear it.
  const hasLapsed = before && !isEngaged(before) && partnerState(town, before) !== 'offered';
  // The version rises when terms or recipient change, or when an offer is made again. A first
  // offer gets 1; a declined one at version 3, sent again on equal terms, gets 4; a new title on a
  // waiting offer leaves it at 3. Offering again also clears the old answer.
  const partner = saveRow(town.partners, show.id, before, {
    ...returned,
    ...(hasLapsed &&
      returned.setup && { setup: { ...returned.setup, spot: '', confirmed: false }, setupShared: false }),
    ...fields,
    pay,
    owner,
    by: was?.by ?? account.id,
    version: (was?.version ?? 0) + Number(!isAsAnswered || (status === 'offered' && was.status !== status)),
    ...(status === 'offered' && was?.status !== 'offered' && { answer: '' }),
  });
  // Each new or repeated vendor offer adds its brief to the list, so the last entry is the one
  // that answerPartnerOffer marks as accepted.
  if (type === 'vendor' && status === 'offered' && (was?.status !== 'offered' || !isAsAnswered))
    partner.versions = [...(partner.versions ?? []), { brief: fields.brief, at: town.clock.stamp() }];
  if (was && !isSamePerson) tellPeople(work, [was.owner], `the offer “${was.title}” was withdrawn`, '#/work/partners');
  // An edit that changes neither the status nor the terms, such as a new title or expiry, is saved
  // without a message or an activity note.
  if (status !== was?.status || !isAsAnswered) {
    const news = status === 'offered' ? `an offer waits for your reply, “${title}”` : `“${title}” is ${status}`;
    tellPeople(work, [owner], news, assignmentHref(partner.id));
    noteActivity(town, show.id, account.id, `Partner offer ${status === 'offered' ? 'sent' : status}: ${title}`);
  }
  return partner;
};

/** The changes to an offer when its recipient answers. */
export const answerPartnerOffer = (
  town: Town,
  { versions }: Partner,
  status: 'accepted' | 'declined',
): Partial<Partner> => {
  const acceptedAt = status === 'accepted' ? town.clock.stamp() : undefined;
  // Only the newest set of terms is marked, because earlier ones were replaced before this answer.
  // A decline leaves its acceptedAt undefined, and an offer without versions stays without them.
  // Nothing is saved here; the caller applies the returned changes.
  return { status, versions: versions?.map((one) => (one === versions.at(-1) ? { ...one, acceptedAt } : one)) };
};

/**
 * The note is read before anybody is told, so an empty reply sends no message. The reply joins the
 * questions as a staff entry and leaves status and version as they are.
 */
export const replyToPartner = (work: ShowAtWork, partner: Partner, sent: Sent): Partner => {
  const message = read.needed(read.text, 'Write your reply.')(sent.note);
  tellPeople(work, [partner.owner], `a reply about “${partner.title}”`, assignmentHref(partner.id));
  return changeRow(partner, { questions: [...partner.questions, { by: 'staff', message }] });
};

export const partnerRecord = (town: Town, partner: Partner): AgencyRecord<PartnerData> => {
  const { id, revision, owner, type, title, band, expires, due, brief, pay } = partner;
  const { answer, delivery, arrival, technical, stagePlot, questions, attachment, plotFile } = partner;
  // The status is the worked-out one, so a lapsed offer reads expired though its row says offered.
  // If a form sends that value back, savePartner refuses it. The stage plot is reported only as
  // present or not, the attachment by its id.
  const data = {
    ...pay,
    type,
    title,
    band,
    expires,
    due,
    brief,
    status: partnerState(town, partner),
    answer,
    delivery,
    arrival,
    technical,
    stagePlot,
    questions,
    attachmentId: attachment?.id,
    stagePlotFile: Boolean(plotFile),
  };
  return { id, revision, kind: 'partner', owner, data };
};
