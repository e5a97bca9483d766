/** Asks the server about an arrival: with the method that was chosen, or by what the typed words can be. */
import { isUnanswered, unanswered } from '../../kit/answers.ts';
import type { DoorLookup, DoorLookupKind, DoorVerdict } from '../../records/door-records.ts';

/** A check-in code is a number, or the text of a scanned one. */
const isCode = (value: string): boolean => /^(?:\P{L}*|kx:checkin:.*|[0-9a-f]{64})$/iu.test(value);

/** What shows a right to enter comes before what only names somebody. */
const otherKinds: readonly DoorLookupKind[] = ['ticket', 'guest', 'member', 'benefit'];

const kindsOf = ({ kind, value }: DoorLookup): readonly DoorLookupKind[] => {
  // Seven digits are most likely a member's code, whichever method still stands in the form.
  if (kind !== 'code') return kind !== 'walkup' && /^\d{7}$/.test(value) ? ['code', kind] : [kind];
  if (isCode(value)) return [kind];
  if (value.startsWith('@')) return ['member'];
  return value.startsWith('kx:') ? ['benefit'] : otherKinds;
};

const isKnown = ({ status, person, label, choices }: DoorVerdict): boolean =>
  status !== 'needs_review' || Boolean(person || label || choices?.length);

export interface Found {
  /** The lookup that found them, which their admission repeats. */
  body: DoorLookup;
  answer: DoorVerdict;
}

export const findArrival = async (
  body: DoorLookup,
  look: (body: DoorLookup) => Promise<DoorVerdict>,
): Promise<Found> => {
  const asks = kindsOf(body).map(async (kind): Promise<Found> => {
    const sent = { ...body, kind };
    return { body: sent, answer: await look(sent) };
  });
  try {
    const answers = await Promise.all(asks);
    // Of something unknown, the refusal is that of a ticket number or of a name.
    const likeliest = answers[/\d/.test(body.value) ? 0 : 1] ?? answers[0];
    return answers.find(({ answer }) => isKnown(answer)) ?? (likeliest as Found);
  } catch (failure) {
    if (!isUnanswered(failure)) throw failure;
    if (body.kind !== 'walkup')
      throw unanswered(
        'unsent',
        navigator.onLine
          ? 'Nobody can be looked up: the server does not answer. Try again. Until it does, the notice above says where they go in.'
          : 'Nobody can be looked up without a connection. The notice above says where they go in meanwhile.',
      );
    const message = 'The entry is counted without an account, once there is a connection again.';
    const label = body.value || 'Walk-up';
    return { body, answer: { status: 'valid', message, label } };
  }
};
