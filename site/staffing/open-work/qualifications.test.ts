/*
 * Checks that "Update verification" carries a record's state and reason into the form, once for a
 * verified and once for a revoked record. The page is drawn first, because `update` looks the
 * record up in the list that `page` has read.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import type { Visit } from '../../kit/room.ts';
import { createQualifications } from './qualifications.ts';

test.each(['verified', 'revoked'] as const)('a %s record that is corrected stays so', async (state) => {
  const owner = { id: 'ines', name: 'Ines' };
  const data = { skill: 'sound', validFrom: '', expires: '', reason: 'Seen', evidenceLink: '', timeZone: 'UTC' };
  const items = [{ id: 'q', owner: 'ines', state, revision: 2, data: { ...data, verifiedAt: '', history: [] } }];
  const list = { owner, own: false, canVerify: true, skills: { sound: 'Sound' }, items };
  const made = madeUpShell({
    '/workspace/qualifications?': list,
    '/workspace/opportunities/options': { people: [] },
  });
  const screen = createQualifications(made.shell);
  // `page` uses just these two members of a visit; `fresh` passes the answers straight through.
  const visit = { query: new URLSearchParams(), fresh: async (work: unknown) => work } as unknown as Visit;
  await made.page(() => screen.page(visit));
  screen.update(made.main.querySelector('[data-edit-credential]') as HTMLElement);
  const form = made.main.querySelector('[data-qualification-form]') as HTMLFormElement;
  expect([new FormData(form).get('status'), new FormData(form).get('reason')]).toEqual([state, 'Seen']);
});
