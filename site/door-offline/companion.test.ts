import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createDoorVault, type DoorPayload } from './queue.ts';

const passphrase = 'a long night at the door';

test('whoever comes back to the companion is asked for the passphrase again', async () => {
  const main = document.createElement('main');
  document.body.replaceChildren(main);
  const event = { closeAt: new Date(Date.now() + 3_600_000).toISOString() };
  const roster = { entries: [{ kind: 'guest', value: 'g1', label: 'Odile', admitted: false }] };
  const vault = createDoorVault();
  await vault.create({ actorId: 'tomas', event, roster } as DoorPayload, passphrase);
  await import('./companion.ts');
  const field = () => main.querySelector('[data-passphrase]') as Element;
  await expect.poll(field).not.toBeNull();
  await userEvent.fill(field(), passphrase);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => main.textContent).toContain('Odile');
  dispatchEvent(new Event('pagehide'));
  await expect.poll(field).not.toBeNull();
  expect(main.textContent).not.toContain('Odile');
  await vault.remove();
});
