/*
 * Sends every form on a show's security page and checks where each write goes. The same made-up
 * view answers for two shows, which are visited one after the other in one open room, so an
 * address left over from the first would show up in the second. The room, its screen and the drawn
 * forms are the real ones; only the shell and its answers are made up.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import type { SafetyReport, SafetyShowView } from '../../records/safety-records.ts';
import { openRoom } from './room.ts';

/**
 * The signed-in user is also the named reviewer, or the forms to acknowledge and to resolve would
 * not be drawn.
 */
const reader = 'ines';

const reportOf = (id: string, status: SafetyReport['status'], more: Partial<SafetyReport>): SafetyReport => ({
  id,
  status,
  help: false,
  title: 'Incident report',
  day: '2026-01-08',
  time: '22:00',
  location: 'Yard',
  body: 'A blocked door.',
  created: '2027-01-08T22:10:00Z',
  reviewerId: reader,
  reviewerCurrent: true,
  handoffs: [],
  files: [],
  canEdit: false,
  canReview: true,
  revision: 4,
  ...more,
});

const view: SafetyShowView = {
  event: { title: 'Rust Carnival', date: '2027-01-08', venue: 'Kiln Yard', timeZone: '', status: 'active' },
  shifts: [],
  manage: true,
  fields: [{ key: 'exits', label: 'Exits', value: '', changedVenue: false }],
  acknowledged: false,
  basis: 'b1',
  revision: 2,
  urgent: '',
  visibility: '',
  reviewers: [{ id: reader, name: 'Ines', username: 'ines.k' }],
  canModerate: true,
  canReport: true,
  q: '',
  filter: '',
  total: 3,
  reports: [
    reportOf('mine', 'draft', { canEdit: true, canReview: false }),
    reportOf('sent', 'submitted', {}),
    reportOf('read', 'acknowledged', {}),
  ],
  page: 1,
  hasMore: false,
};

test('every write goes to the show that the address names, also after a visit to another', async () => {
  const writes: [form: string, tail: string][] = [
    ['[data-safety-action=brief]', '/brief'],
    ['[data-safety-action=ack]', '/ack'],
    ['[data-key=help]', '/report'],
    ['[data-key=new]', '/report'],
    ['[data-key=mine]', '/report/mine'],
    ['[data-safety-action=acknowledge]', '/report/sent/acknowledge'],
    ['[data-safety-action=resolve]', '/report/read/resolve'],
    ['[data-key=handoff-sent]', '/report/sent/handoff'],
    ['[data-key=moderation-sent]', '/report/sent/moderation'],
  ];
  // The second id contains a slash, which must still be `%2F` in the address of each request.
  const shows = ['other', 'rust%2Fcarnival'].map((show) => `/workspace/safety/show/${show}`);
  const answers = shows.flatMap((show) => [
    [`${show}?`, view],
    ...writes.map(([, tail]) => [`POST ${show}${tail}`, { status: 'submitted' }]),
  ]);
  const { open, pageAt, main, calls } = madeUpShell(Object.fromEntries(answers), { user: { id: reader } } as never);
  open(openRoom);
  for (const show of shows) {
    await pageAt(show.replace('/workspace/', '#/work/'));
    for (const [hook, tail] of writes) {
      const before = calls().length;
      const form = main.querySelector<HTMLFormElement>(`form${hook}`) as HTMLFormElement;
      // Required fields are left empty here, and the browser's check would stop the submission.
      form.noValidate = true;
      form.requestSubmit();
      // One write makes two calls: the POST, then a fresh read of the same show.
      await expect.poll(() => calls().slice(before), { message: hook }).toEqual([`POST ${show}${tail}`, `${show}?`]);
    }
    expect(main.textContent).toContain('acknowledgement pending');
  }
});
