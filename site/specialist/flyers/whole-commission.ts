/**
 * The server leaves out fields that are empty or not for the reader. This fills them in when a commission is received.
 */
import { withoutNull } from '../../kit/answers.ts';
import type {
  FlyerAgreement,
  FlyerCommission,
  FlyerRow,
  FlyerTerms,
  Sparse,
  TermsAnswer,
} from '../../records/flyer-records.ts';

/**
 * Null values are dropped before the merge, or they would overwrite the defaults. The merge is
 * shallow: a `credit` that was sent replaces the whole default `credit`.
 */
const completed = <Whole extends object>(empty: Whole, sent: Partial<Whole>): Whole => ({
  ...empty,
  ...withoutNull(sent),
});

/**
 * `fee` and `revisions` stay null when unknown, because 0 is a real answer for both: a free job,
 * or no revisions included.
 */
const noTerms: FlyerTerms = {
  version: 1,
  fee: null,
  currency: '',
  revisions: null,
  draftDue: '',
  finalDue: '',
  paymentDue: '',
  timeZone: '',
  paymentTerms: '',
  logos: '',
  sizes: '',
  formats: '',
  usage: '',
  credit: { name: '', url: '' },
  publicUse: false,
  facts: {},
  confirmations: {},
  reviewerId: '',
};

/** Every term with an empty value, for lists that also show unknown ones. */
export const unknownTerms = Object.fromEntries(Object.keys(noTerms).map((name) => [name, '']));

const noRow = {
  id: '',
  title: '',
  status: '',
  event: { title: '', timeZone: '' },
  next: '',
  missing: [],
  own: false,
  deliveries: [],
} satisfies FlyerRow;

const noCommission: FlyerCommission = {
  ...noRow,
  manage: false,
  canManage: false,
  canReview: false,
  canPublish: false,
  canPay: false,
  canRecordPaid: false,
  directPay: false,
  changed: false,
  factLabels: {},
  currentFacts: {},
  files: [],
  updateRequests: [],
};

export const wholeTerms = (sent: TermsAnswer): FlyerTerms => completed(noTerms, sent);

/**
 * The terms are completed on their own, since the shallow merge would not fill gaps inside them.
 * Without a commission the result is an empty object, so spreading it adds no `commission` and
 * older assignments remain recognisable.
 */
const wholeAgreement = (sent: Sparse<FlyerRow>['commission']): { commission?: FlyerAgreement } => {
  if (!sent) return {};
  const { terms, ...rest } = sent;
  const none = { terms: wholeTerms(terms), accepted: [], feedback: [], questions: [] };
  return { commission: completed<FlyerAgreement>(none, rest) };
};

/**
 * The sparse commission is taken out first, so it can reach the row only in its completed form.
 */
export const wholeRow = ({ commission, ...sent }: Sparse<FlyerRow>): FlyerRow => ({
  ...completed<FlyerRow>(noRow, sent),
  ...wholeAgreement(commission),
});

export const wholeCommission = ({ commission, ...sent }: Sparse<FlyerCommission>): FlyerCommission => ({
  ...completed(noCommission, sent),
  ...wholeAgreement(commission),
});
