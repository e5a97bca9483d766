/** An offer that its writer may not send themselves is saved as a draft of open work, with all that was typed. */
import type { OpportunityEdit, OpportunityTexts } from '../../records/open-work-records.ts';

/** The fields that both forms have. */
const same = 'eventId role date call out location contactId compensation payoutBasis rate benefits startFold endFold';

/** What an offer says nothing of, because it is made to one person. */
const usual = {
  state: 'draft',
  slots: '1',
  method: 'interest',
  releaseRule: 'manual',
  responseHours: '24',
  instructions: '',
  privateDirections: '',
};

export const draftOfOffer = (form: HTMLFormElement, data: FormData, requestId: string): OpportunityEdit => {
  const typed = (name: string) => String(data.get(name) ?? '').trim();
  const role = form.elements.namedItem('role') as HTMLSelectElement;
  const worker = typed('owner');
  const workStart = typed('start') && typed('start') !== typed('call') && `Work starts at ${typed('start')}.`;
  return {
    ...(Object.fromEntries(same.split(' ').map((name) => [name, typed(name)])) as OpportunityTexts),
    ...usual,
    title: role.selectedOptions[0]?.label ?? '',
    visibility: worker ? 'invite_only' : 'members',
    responseDeadlineLocal: typed('deadlineLocal'),
    responseFold: typed('deadlineFold'),
    duties: [typed('briefing'), workStart, typed('terms')].filter(Boolean).join('\n\n'),
    simpleVolunteerConfirmed: false,
    cashDuties: data.has('cashDuties'),
    securityDuties: typed('role') === 'security',
    waitlist: false,
    preparation: null,
    qualifications: data.getAll('requirements').map(String),
    invitees: worker ? [worker] : [],
    questions: [],
    revision: 0,
    ...(worker && { offer: { to: worker, shift: form.dataset.id || undefined } }),
    requestId,
  };
};
