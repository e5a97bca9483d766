/** Whoever stands at the door: found, chosen among others of the same name, and recorded. */
import { type DoorVault, refusalOf } from '../../door-offline/queue.ts';
import type { DoorContext, DoorLookup, DoorLookupKind, DoorVerdict } from '../../records/door-records.ts';
import { admissionFrom } from '../shared/door-forms.ts';
import { sendAdmission } from './admissions.ts';

/** A lookup and its answer come and go together: an admission is built on the very body that its verdict is about. */
export interface Asked {
  body: DoorLookup;
  answer: DoorVerdict;
  /** Another lookup has begun since, and has no answer yet. */
  isEarlier?: boolean;
}

interface Station {
  vault: DoorVault;
  door(): DoorContext | undefined;
  post<Answer>(action: string, body: object): Promise<Answer>;
  paint(): void;
  /** Another answer stands there now, or none. */
  answered(): void;
  /** Says an answer about somebody who has made room for the next person. */
  tell(name: string, answer: DoorVerdict): void;
}

export const createArrival = ({ vault, door, post, paint, answered, tell }: Station) => {
  let asked: Asked | undefined;
  /** Counts the answers: each begins the lookup form anew. */
  let turn = 0;
  /** Counts the lookups: only the newest is answered. */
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
      // Somebody else stands there now, whether or not an answer comes.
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
      const standing = asked;
      if (!standing) return;
      const name = standing.answer.person?.name ?? standing.answer.label ?? 'Door entry';
      const body = admissionFrom(standing.body, data);
      // The next person may have been looked up meanwhile: their verdict stays, and this one is said by name.
      const answer = await sendAdmission(vault, body, name, (sent) => post('admit', sent))
        .catch((failure) => (asked === standing ? Promise.reject(failure) : refusalOf(failure)))
        .finally(paint);
      if (asked === standing) show({ body: standing.body, answer });
      else tell(name, answer);
    },
  };
};
