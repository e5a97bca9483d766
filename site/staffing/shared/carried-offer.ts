/** An offer that its writer may not send themselves goes on as a draft of open work, with all that was typed. */

/** By the names of the fields of the open work's form; of its boxes, the values that are ticked. */
export interface CarriedOffer {
  texts: Record<string, string>;
  ticks: Record<string, string[]>;
}

let carried: CarriedOffer | undefined;

export const carryOffer = (form: HTMLFormElement): void => {
  const data = new FormData(form);
  const typed = (name: string) => String(data.get(name) ?? '').trim();
  const asTyped = 'role compensation payoutBasis rate date call out timeZone location contactId benefits'.split(' ');
  const workStart = typed('start') && typed('start') !== typed('call') && `Work starts at ${typed('start')}.`;
  carried = {
    texts: {
      ...Object.fromEntries(asTyped.map((name) => [name, typed(name)])),
      responseDeadlineLocal: typed('deadlineLocal'),
      duties: [typed('briefing'), workStart, typed('terms')].filter(Boolean).join('\n\n'),
      ...(typed('owner') && { visibility: 'invite_only' }),
    },
    ticks: {
      qualifications: data.getAll('requirements').map(String),
      invitees: [typed('owner')],
      cashDuties: [typed('cashDuties')],
    },
  };
};

export const takeOffer = (): CarriedOffer | undefined => {
  const taken = carried;
  carried = undefined;
  return taken;
};
