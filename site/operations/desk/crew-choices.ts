/**
 * Updates a shift form when its role changes: the people to choose from, and the usual call time. The shortlist shows
 * only those who are free.
 */
import { suggestCallTime, trackManualCall } from '../../crew/shared/crew-people.ts';
import { type Api, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { CrewShortlist } from '../../records/operations-records.ts';
import { joined } from '../shared/desk-parts.ts';
import type { People } from './known-people.ts';
import { fieldIn, followField, qualified, refill } from './people.ts';

/**
 * Keeps a shift form in step with its role and date, and fills its crew picker on request. Loading
 * the module registers the listeners once for the page: a new role refills the pickers and
 * suggests a call time, a new date only suggests the time. Suggestions travel inside the form as
 * JSON, keyed by role. Restored forms keep the call time they had.
 */
export const crewPickers = ['owner', 'backup', 'backup2', 'backup3'];

const roleOf = (form: HTMLFormElement): string => fieldIn(form, 'role')?.value ?? '';

/**
 * Only a missing field falls back to an empty set of suggestions; a field that exists must hold
 * valid JSON.
 */
const suggestions = (form: HTMLFormElement): Record<string, string> =>
  JSON.parse(fieldIn(form, 'suggestedCalls')?.value ?? '{}');

const suggestCall = (form: HTMLFormElement, { event }: People, isRestored: boolean): void => {
  if (!isRestored) suggestCallTime(form, suggestions(form), event.date, roleOf(form));
};

/** A call time that is restored after a redraw was typed by hand, unless it is the usual one of the role. */
const keepTypedCall = ({ target }: Event): void => {
  if (
    !(
      target instanceof HTMLInputElement &&
      target.matches('[data-agency-form] [data-clock-input="call"]') &&
      target.form
    )
  )
    return;
  // The field holds display text, so the usual time is converted to the same form before
  // comparing.
  const isSuggested = target.value === clockText(suggestions(target.form)[roleOf(target.form)]);
  target.toggleAttribute(isSuggested ? 'data-call-suggested' : 'data-call-manual', true);
};

// The controller is not kept, so this signal is never aborted and tracking lasts as long as the
// page.
trackManualCall(document.body, new AbortController().signal);
document.addEventListener('kx-typing-restored', keepTypedCall);
followField('shift', 'date', suggestCall);
followField('shift', 'role', (form, people, isRestored) => {
  // Pickers that a form does not have are skipped, as in the forms that post an open role.
  for (const select of crewPickers.flatMap((name) => fieldIn(form, name) ?? []))
    refill(select, qualified(people, roleOf(form)), select.name === 'owner' ? 'Unassigned' : 'No backup');
  suggestCall(form, people, isRestored);
});

export const findCrew = (api: Api, button: HTMLElement): Promise<void> =>
  whileDisabled([button as HTMLButtonElement], async () => {
    const { crewShortlist = '', show = '' } = button.dataset;
    const { members } = await api<CrewShortlist>(path`/workspace/staff/show/${show}/coverage?id=${crewShortlist}`);
    const select = button.closest('.agency-record')?.querySelector<HTMLSelectElement>('select[name=owner]');
    // The picker is looked up after the reply, and if it is gone the result is dropped.
    if (!select) return;
    // Zero experience is left out of the label: 3 in the role and 0 at the venue gives only '3 in
    // role'.
    const choices = members.map(({ id, name, username, roleExperience: inRole, venueExperience: here }) => {
      const label = joined(
        name,
        username && `@${username}`,
        inRole > 0 && `${inRole} in role`,
        here > 0 && `${here} at venue`,
      );
      return [id, label] as const;
    });
    refill(select, choices, members.length ? 'Select available crew' : 'No available crew');
    select.parentElement?.querySelector<HTMLElement>('[data-crew-query]')?.focus();
  });
