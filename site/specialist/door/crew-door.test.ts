import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import type { DoorLookup, DoorShow, DoorVerdict, OpenedDoor } from '../../records/door-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom } from './room.ts';

const show = { id: 'tide', title: 'Low Tide', date: '2027-01-08', venue: 'The Lighthouse', timeZone: 'UTC' };

test('a verdict that comes late does not take the place of the next guest’s', async () => {
  const late = Promise.withResolvers<DoorVerdict>();
  const verdicts: Record<string, Partial<DoorVerdict> | Promise<DoorVerdict>> = {
    Nakamura: { status: 'needs_review', choices: [{ id: 'g1', name: 'Ruth Nakamura' }] },
    g1: late.promise,
    Wen: { status: 'valid', label: 'Wen Takeda' },
  };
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
      'POST /workspace/door/lookup': ({ value }: DoorLookup) => verdicts[value],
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
  const shown = () => main.querySelector('.door-result')?.textContent;

  await press('[data-door-open]');
  await expect.poll(() => main.querySelector('[data-door-lookup]')).not.toBeNull();
  await lookUp('Nakamura');
  await expect.poll(shown).toContain('Ruth Nakamura');
  await press('[data-door-choice]');
  await lookUp('Wen');
  await expect.poll(shown).toContain('Wen Takeda');
  late.resolve({ status: 'valid', message: '', label: 'Ruth Nakamura' });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(shown()).toContain('Wen Takeda');
});
