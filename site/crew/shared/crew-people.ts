/** The people offered in staffing forms, and the usual call times of their roles. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { clockStorageFor, setClockField } from '../../kit/forms/clock-fields.ts';
import type { ClockTime } from '../../kit/time/clock-display.ts';

export interface CrewPerson {
  id: string;
  name: string;
  username?: string | null;
  /** The crew roles and kinds of work the person is verified for. */
  qualifies?: readonly string[];
  /** The shows whose door the person may work. */
  doorScopes?: readonly string[];
}

export const personOptions = (people: readonly CrewPerson[]): PickerItem[] =>
  people.map(({ id, name, username }) => [id, username ? `${name} · @${username}` : name]);

interface RoleContext {
  /** The person who is already chosen, and stays in the list. */
  existing?: string;
  doorScopes?: readonly string[];
  leadId?: string;
}

/** The people who qualify for a role, in their given order. */
export const roleOptions = (
  people: readonly CrewPerson[],
  role: string,
  { existing, doorScopes = [], leadId }: RoleContext = {},
): PickerItem[] =>
  personOptions(
    people.filter(
      (person) =>
        person.id === existing ||
        person.qualifies?.includes(role) ||
        (role === 'door' && person.doorScopes?.some((show) => doorScopes.includes(show))) ||
        (role === 'show_lead' && person.id === leadId),
    ),
  );

const callInput = '[data-clock-input="call"]';

/** Sets a shift's call time to the usual one of the role, unless somebody typed a time. */
export const suggestCallTime = (
  scope: ParentNode,
  callTimes: Readonly<Record<string, ClockTime | undefined>>,
  showDay: string,
  role: string,
): void => {
  const input = scope.querySelector<HTMLInputElement>(callInput);
  const storage = input && clockStorageFor(input);
  if (!storage || 'callManual' in input.dataset || (storage.value && !('callSuggested' in input.dataset))) return;
  const day = scope.querySelector<HTMLInputElement>('[name="date"]')?.value || showDay;
  const time = (day === showDay && callTimes[role]) || '';
  if (time === storage.value) return;
  setClockField(input, time);
  input.toggleAttribute('data-call-suggested', Boolean(time));
  input.dispatchEvent(new Event('change', { bubbles: true }));
};

/** Keeps call times that are typed by hand from now on. */
export const trackManualCall = (scope: HTMLElement, signal: AbortSignal): void =>
  scope.addEventListener(
    'input',
    ({ target }) => {
      if (target instanceof HTMLElement && target.matches(callInput)) target.dataset.callManual = '';
    },
    { signal },
  );
