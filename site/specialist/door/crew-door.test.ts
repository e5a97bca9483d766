import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { unanswered } from '../../kit/answers.ts';
import type { DoorLookup, DoorShow, DoorVerdict, OpenedDoor } from '../../records/door-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom } from './room.ts';

const show = { id: 'tide', title: 'Low Tide', date: '2027-01-08', venue: 'The Lighthouse', timeZone: 'UTC' };

const openStation = async (lookup: (asked: DoorLookup) => unknown) => {
  const { open, pageAt, main, shell } = madeUpShell(
    {
      '/workspace/door': {
        canCorrect: false,
        shows: [{ ...show, open: true, assigned: true, reason: '' } satisfies DoorShow],
      },
      'POST /workspace/door/open': {
        event: { ...show, closeAt: '2027-01-09T04:00:00Z' },
        contextToken: 't',
        canCorrect: false,
      } satisfies OpenedDoor,
      'POST /workspace/door/show-overview': {},
      'POST /workspace/door/lookup': lookup,
    },
    { user: { id: 'tomas' } } as Session,
  );
  open(openRoom);
  await pageAt('#/work/door');
  shell.screen('door').mount(main);
  const press = (hook: string) => userEvent.click(main.querySelector(hook) as Element);
  const lookUp = async (value: string) => {
    await userEvent.fill(main.querySelector('[name=value]') as Element, value);
    await press('[data-door-lookup] [type=submit]');
  };
  await press('[data-door-open]');
  await expect.poll(() => main.querySelector('[data-door-lookup]')).not.toBeNull();
  return { main, press, lookUp, shown: () => main.querySelector('.door-result')?.textContent };
};

test('a verdict that comes late does not take the place of the next guest’s', async () => {
  const late = Promise.withResolvers<DoorVerdict>();
  const verdicts: Record<string, Partial<DoorVerdict> | Promise<DoorVerdict>> = {
    Nakamura: { status: 'needs_review', choices: [{ id: 'g1', name: 'Ruth Nakamura' }] },
    g1: late.promise,
    Wen: { status: 'valid', label: 'Wen Takeda' },
  };
  const { press, lookUp, shown } = await openStation(({ value }) => verdicts[value]);
  await lookUp('Nakamura');
  await expect.poll(shown).toContain('Ruth Nakamura');
  await press('[data-door-choice]');
  await lookUp('Wen');
  await expect.poll(shown).toContain('Wen Takeda');
  late.resolve({ status: 'valid', message: '', label: 'Ruth Nakamura' });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(shown()).toContain('Wen Takeda');
});

test('a guest without an account is not called by what was looked up before without a line', async () => {
  const { main, press, lookUp, shown } = await openStation(() => Promise.reject(unanswered('unsent')));
  await lookUp('7777777');
  await expect.poll(() => main.querySelector('[data-door-lookup] > .form-error')?.textContent).toContain('Nobody can');
  await press('[data-door-walkup]');
  await expect.poll(shown).toContain('Walk-up');
  expect(shown()).not.toContain('7777777');
  await press('[data-door-walkup]');
  await userEvent.fill(main.querySelector('[name=value]') as Element, 'Sam, green hat');
  await press('[data-door-walkup]');
  await expect.poll(shown).toContain('Sam, green hat');
});
