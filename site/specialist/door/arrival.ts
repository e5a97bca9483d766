/** The person at the door: looked up, chosen among several with the same name, and recorded. */
import { type DoorVault, refusalOf } from '../../door-offline/queue.ts';
import type { DoorContext, DoorLookup, DoorLookupKind, DoorVerdict } from '../../records/door-records.ts';
import { admissionFrom, checkForDevice } from '../shared/door-forms.ts';
import { sendAdmission } from './admissions.ts';

/**
 * A lookup with its answer. They are stored together, as an admission must send the lookup that its verdict is about.
 */
export interface Asked {
  body: DoorLookup;
  answer: DoorVerdict;
  /** A newer lookup has started and has no answer yet. */
  isEarlier?: boolean;
}

interface Station {
  vault: DoorVault;
  door(): DoorContext | undefined;
  post<Answer>(action: string, body: object): Promise<Answer>;
  paint(): void;
  /** Runs when the answer has changed or was cleared. */
  answered(): void;
  /** Reports an answer about a person who is no longer shown. */
  tell(name: string, answer: DoorVerdict): void;
}

export const createArrival = ({ vault, door, post, paint, answered, tell }: Station) => {
  let asked: Asked | undefined;
  /** The number of answers so far. Each one resets the lookup form. */
  let turn = 0;
  /** The number of lookups. Only the newest may show its answer. */
  let lookups = 0;

  const show = (next: Asked | undefined): void => {
    asked = next;
    turn++;
    paint();
    answered();
  };

  const ask = async (body: DoorLookup): Promise<DoorVerdict | undefined> => {
    const mine = ++lookups;
    const answer = await post<DoorVerdict>('lookup', body);
    return mine === lookups && body.contextToken === door()?.contextToken ? answer : undefined;
  };

  return {
    asked: () => asked,
    turn: () => turn,
    forget(): void {
      asked = undefined;
    },
    next: (): void => show(undefined),

    async lookUp(kind: DoorLookupKind, value: string): Promise<void> {
      const contextToken = door()?.contextToken;
      if (!contextToken) return;
      // Mark the shown answer as outdated, even if the new lookup gets none.
      if (asked) asked.isEarlier = true;
      paint();
      const body: DoorLookup = { kind, value, contextToken, operationId: crypto.randomUUID() };
      const answer = await ask(body);
      if (!answer) return;
      show({ body: answer.person ? { ...body, expectedMemberId: answer.person.id } : body, answer });
    },

    async choose(value: string): Promise<void> {
      if (!asked) return;
      const body = { ...asked.body, value };
      const answer = await ask(body);
      if (answer) show({ body, answer });
    },

    async record(data: FormData): Promise<void> {
      const current = asked;
      if (!current) return;
      const name = current.answer.person?.name ?? current.answer.label ?? 'Door entry';
      const body = admissionFrom(current.body, data);
      if (vault.opened) checkForDevice(body, current.answer.entitlement);
      // The next person may have been looked up in the meantime: keep their verdict, and report this one by name.
      const answer = await sendAdmission(vault, body, name, (sent) => post('admit', sent))
        .catch((failure) => (asked === current ? Promise.reject(failure) : refusalOf(failure)))
        .finally(paint);
      if (asked === current) show({ body: current.body, answer });
      else tell(name, answer);
    },
  };
};
