/** Rules for every commission, on the page and in the preview server. */
import { path } from '../../kit/answers.ts';
import type { FlyerAgreement } from '../../records/flyer-records.ts';

export const commissionPath = (id: string): string => path`#/work/flyers/${id}`;

export const factLabels: Record<string, string> = {
  title: 'Show title',
  lineup: 'Confirmed lineup order',
  date: 'Show date',
  venue: 'Venue',
  doors: 'Doors',
  age: 'Ages',
  price: 'Price',
  ticketUrl: 'Ticket link / policy',
};

/** The terms that an artist can ask about. */
export const termLabels: Record<string, string> = {
  terms: 'General terms',
  fee: 'Fee / currency',
  usage: 'Permitted usage',
  logos: 'Required logos',
  sizes: 'Deliverable sizes',
  formats: 'File formats',
  credit: 'Artist credit',
  paymentDue: 'Payment due date',
};

/** The states in which the artist may submit a version. In others, a version can still be saved and marked as ready. */
export const submitsIn = ['in_progress', 'revisions_requested', 'approved'];
export const savesIn = [...submitsIn, 'blocked'];

interface Job {
  commission?: FlyerAgreement | undefined;
  approvedDeliveryId?: string | undefined;
}

/** Also true for an assignment without a commission. */
export const termsAccepted = ({ commission }: Job): boolean =>
  commission?.acceptedVersion === commission?.terms.version;

/** The handoff, if it is for the approved version and the current terms. */
export const currentDelivery = (job: Job): FlyerAgreement['delivery'] => {
  const { delivery, acceptedVersion } = job.commission ?? {};
  const counts = delivery?.deliveryId === job.approvedDeliveryId && delivery?.termsVersion === acceptedVersion;
  return counts && termsAccepted(job) ? delivery : undefined;
};

/** Revisions used under the current terms. Each version of the terms allows a number of its own. */
export const revisionsRequested = ({ feedback, terms }: FlyerAgreement): number =>
  feedback.filter(({ action, termsVersion = 1 }) => action === 'revise' && termsVersion === terms.version).length;
