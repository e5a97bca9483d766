/*
 * Runs the scanner dialog in a made-up shell, with QR pictures encoded on the spot and a canvas
 * stream in place of the camera. `open` gives each test its own shell and receiver. Reading is
 * asynchronous, so the tests poll the status line, the toast or the receiver before they go on.
 */
import { encodeQR } from 'qr';
import { afterEach, expect, test, vi } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openScanner } from './scanner.ts';

afterEach(() => void vi.restoreAllMocks());

const open = () => {
  const { shell } = madeUpShell({});
  const receive = vi.fn();
  openScanner(shell, receive);
  const find = <Found extends HTMLElement>(hook: string) => shell.dialog.querySelector(hook) as Found;
  return {
    shell,
    receive,
    status: () => find('[data-scan-status]').textContent,
    start: () => find('[data-action=retry-camera]').click(),
    // The scanner looks at the bytes of the picture, whatever type the file claims to have.
    choose(text: string, type = 'image/png') {
      // A file field takes only a `FileList`, which a script can build through `DataTransfer`.
      const files = new DataTransfer();
      files.items.add(new File([encodeQR(text, 'gif', { scale: 4, border: 4 })], 'code', { type }));
      Object.assign(find('[name=qrScanFile]'), { files: files.files }).dispatchEvent(new Event('change'));
    },
  };
};

const code = `kx:checkin:${'a1'.repeat(32)}`;

// These have a space too many, a digit too few, an upper-case digit, and the form of the other
// kind.
test.each([`${code} `, code.slice(0, -1), code.replace('a1', 'A1'), `kx:benefit:benefit-${'a'.repeat(48)}`])(
  '“%s” is no check-in code, and the next picture is still read',
  async (text) => {
    const { shell, receive, status, choose } = open();
    choose(text);
    await expect.poll(status).toMatch(/not a K.X member check-in QR/);
    // The same GIF bytes are refused here for their declared type alone.
    choose(code, 'image/gif');
    await expect.poll(() => shell.toast).toHaveBeenCalledWith('Choose a QR image smaller than 12 MB.');
    choose(code);
    await expect.poll(() => receive.mock.calls).toEqual([[code]]);
    expect(shell.dialog.open).toBe(false);
  },
);

test('a declined camera can be asked for again, and one granted after the close is turned off', async () => {
  const { shell, status, start } = open();
  const stream = document.createElement('canvas').captureStream();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia')
    .mockRejectedValueOnce(new DOMException('No', 'NotAllowedError'))
    .mockResolvedValueOnce(stream);
  start();
  await expect.poll(status).toMatch(/permission was declined/);
  start();
  // The close comes before the awaited grant is delivered, so the scanner receives a stream that
  // it no longer wants.
  shell.dialog.close();
  await expect.poll(() => stream.getTracks()[0]?.readyState).toBe('ended');
});
