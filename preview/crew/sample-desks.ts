/** What two of the sample people keep at their desks. */
import type { Account } from '../account/people.ts';
import { sampleId } from '../sample/sample-people.ts';
import type { Town } from '../server/town.ts';
import { changeDesk } from './desk-preferences.ts';

/**
 * The inner keys are passed to `changeDesk` as actions, so they must be names that it accepts.
 */
const desks: Record<string, { pin: string[]; visit: string[] }> = {
  'ines.k': { pin: ['rust-carnival'], visit: ['untitled-spring-thing', 'exit-sign', 'low-tide-signal'] },
  sol: { pin: ['low-tide-signal', 'untitled-spring-thing'], visit: ['last-warm-night', 'coat-check-blues'] },
};

export const seed = (town: Town): void => {
  // The cast takes it for granted that the sample people are in the town already, so they must be
  // added before this runs.
  const ines = town.accounts.get(sampleId('ines.k')) as Account;
  const { views } = changeDesk(town, ines, {
    action: 'save-view',
    name: 'Waiting for review',
    fields: { status: 'review' },
  });
  // Takes the last of the returned views to be the one just saved.
  changeDesk(town, ines, { action: 'pin-view', id: views.at(-1)?.id });
  for (const [username, desk] of Object.entries(desks))
    for (const [action, shows] of Object.entries(desk))
      for (const id of shows) changeDesk(town, town.accounts.get(sampleId(username)) as Account, { action, id });
};
