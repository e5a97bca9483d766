/*
 * Checks how the dialog for private reports reads its target, and that sending again after a
 * refusal repeats the same report. The helper opens the dialog through the room, against a made-up
 * server that accepts uploads but refuses reports, so the form can be sent again. The second test
 * compares the bodies of the recorded requests.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { choosePicture } from '../../../testing/pictures.ts';
import { openRoom as openReportsRoom } from './room.ts';

const report = async (target: string) => {
  const made = madeUpShell({
    'POST /uploads': ({ requestId }: { requestId: string }) => ({ id: `media ${requestId}` }),
    'POST /reports': refusal(400, 'Not so.'),
  });
  made.open(openReportsRoom);
  await made.shell.screen('reports').call('report', target);
  const form = made.shell.dialog.querySelector('form') as HTMLFormElement;
  return { ...made, form, field: (name: string) => form.elements.namedItem(name) as HTMLInputElement };
};

// Only a known type before the first colon is split off. `promoter` is not one, so the whole
// target stays the id and the type is `post`.
test.each([
  ['p1', 'post', 'p1'],
  ['photo:a:b', 'photo', 'a:b'],
  ['promoter:x', 'post', 'promoter:x'],
  [':photo', 'post', ':photo'],
])('the target %s', async (target, type, id) => {
  const { field } = await report(target);
  expect([field('targetType').value, field('targetId').value]).toEqual([type, id]);
});

test('retries are one report; they upload nothing twice, and replaced evidence is the one sent', async () => {
  const { form, field, sent } = await report('p1');
  const reports = () => sent.filter(({ call }) => call === 'POST /reports').map(({ body }) => body);
  const send = async (count: number) => {
    form.requestSubmit();
    // Also waits until the form is no longer busy, so that the next attempt starts from a finished
    // one.
    await vi.waitFor(() => expect([reports().length, form.querySelector('[aria-busy]')]).toEqual([count, null]));
  };
  field('reason').value = 'Spam';
  field('evidenceLinks').value = ' https://a.example \n\n';
  await choosePicture(field('evidenceImage'), 'a.png');
  await send(1);
  await send(2);
  await choosePicture(field('evidenceImage'), 'b.png');
  await send(3);
  const [first, second, third] = reports();
  expect(first.evidenceLinks).toEqual(['https://a.example']);
  expect(second).toEqual(first);
  expect(third.requestId).not.toBe(first.requestId);
  expect(third.evidenceMediaId).not.toBe(first.evidenceMediaId);
  // Three reports and two uploads: the second attempt used the stored image.
  expect(sent).toHaveLength(5);
});
