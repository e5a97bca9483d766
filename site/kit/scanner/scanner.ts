/**
 * The site's QR scanner: a dialog that reads the camera or a picture file, and passes on a code of the expected kind.
 */
import { messageOf } from '../answers.ts';
import { pictureTypes } from '../forms/files.ts';
import { loadGuard } from '../load-guard.ts';
import { html } from '../markup.ts';
import { button, dialogFrame, fileLine, hint, statusLine } from '../parts.ts';
import type { ScreenHelpers } from '../room.ts';
import { pictures } from '../small-markup.ts';
import { qrReader } from './qr-reader.ts';
import './scanner.css';

/**
 * `form` is anchored at both ends and takes lower-case digits only, so a code with anything around
 * it is refused. `instead` completes the hint's sentence “Close this window to …”.
 */
const kinds = {
  checkin: {
    form: /^kx:checkin:[0-9a-f]{64}$/,
    title: 'Scan Check-In Code',
    line: 'Scanning identifies the member. Confirm their admission before saving attendance.',
    instead: 'enter the seven-digit backup',
    refusal: 'That is not a K.X member check-in QR. Try again or use the seven-digit code.',
  },
  benefit: {
    form: /^kx:benefit:benefit-[0-9a-f]{48}$/,
    title: 'Scan Benefit Code',
    line: 'Scanning opens the current reservation. Verify the holder and actual handoff before redeeming.',
    instead: 'paste a reservation code or search the member',
    refusal: 'That is not a benefit QR. Use reservation or member lookup instead.',
  },
};

export type ScanKind = keyof typeof kinds;

/**
 * `ideal` is only a wish: a device without a rear camera or this size can still give a stream.
 */
const rearCamera = {
  audio: false,
  video: { facingMode: { ideal: 'environment' }, width: { ideal: 1280 }, height: { ideal: 720 } },
};

const scannerMarkup = ({ title, line, instead }: (typeof kinds)[ScanKind]) =>
  dialogFrame({
    title,
    line,
    className: 'qr-scanner',
    body: [
      html`<div class="qr-finder"><video class="qr-camera" data-qr-camera hidden muted playsinline autoplay></video></div>`,
      statusLine('Start the camera, or choose a QR image below.', { attributes: html`data-scan-status` }),
      button('start / retry camera', { kind: 'primary', action: 'retry-camera' }),
      fileLine('qrScanFile', 'Or scan a QR image', { className: 'qr-image-choice', accept: pictures }),
      hint(`The image is read on this device. Close this window to ${instead}.`),
    ],
  });

const turnOff = (stream: MediaStream | undefined): void => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

/** Opens the scanner. `receive` is called at most once, with the whole text, after the dialog has closed. */
export const openScanner = (
  { modal, dialog, toast }: Pick<ScreenHelpers, 'modal' | 'dialog' | 'toast'>,
  receive: (text: string) => unknown,
  kind: ScanKind = 'checkin',
): void => {
  modal(scannerMarkup(kinds[kind]));
  // Dialogs with this mark close when the reader goes to another page.
  dialog.dataset.kxOverlay = 'scanner';
  const find = <Found extends HTMLElement>(hook: string) => dialog.querySelector(hook) as Found;
  const view = find<HTMLVideoElement>('[data-qr-camera]');
  const status = find('[data-scan-status]');
  const chooser = find<HTMLInputElement>('[name=qrScanFile]');
  // Camera and picture runs share this guard, so starting either one makes the other stop
  // counting.
  const runs = loadGuard();
  let stream: MediaStream | undefined;

  const say = (words: string): void => {
    if (status.textContent !== words) status.textContent = words;
  };
  // Can be called more than once, as a second call finds no stream. Dropping the runs also makes
  // work that is still waiting give up when it next checks.
  const stop = (): void => {
    runs.drop();
    turnOff(stream);
    stream = undefined;
    view.srcObject = null;
    view.hidden = true;
  };
  /** Ends the previous run, and returns a function that tells whether the new one still counts. */
  const begin = (): (() => boolean) => {
    stop();
    const isNewest = runs.begin();
    // Asking has a side effect: once the dialog is closed or filled anew, everything is stopped
    // first, so the answer is then no.
    return () => {
      if (!dialog.open || !view.isConnected) stop();
      return isNewest();
    };
  };
  // A refusal leaves the run alive, so the camera keeps looking. An accepted code ends the run
  // before `receive` is called, which keeps a later frame from delivering it again.
  const accept = (text: string): void => {
    if (!kinds[kind].form.test(text)) return void say(kinds[kind].refusal);
    stop();
    dialog.close();
    receive(text);
  };

  const camera = async (): Promise<void> => {
    const counts = begin();
    if (!navigator.mediaDevices?.getUserMedia)
      return say(
        'Camera access needs HTTPS and a supported browser. Use a QR image or the seven-digit backup below the scanner.',
      );
    say('Requesting camera access…');
    try {
      const granted = await navigator.mediaDevices.getUserMedia(rearCamera);
      // `stop` cannot reach this stream until it is assigned below, so one granted after the close
      // has to be turned off here.
      if (!counts()) return turnOff(granted);
      stream = granted;
      const read = await qrReader();
      if (!counts()) return;
      Object.assign(view, { muted: true, srcObject: stream, hidden: false });
      await view.play();
      let readAt = Number.NEGATIVE_INFINITY;
      const look = (): void => {
        if (!counts()) return;
        // Booked before the reading, so that a refused code does not end the loop. After an
        // accepted one, the next frame finds that the run no longer counts.
        requestAnimationFrame(look);
        // The pause is measured from the end of the last reading, however long that took. The
        // first reading need not wait, as its distance is infinite.
        if (view.readyState < view.HAVE_CURRENT_DATA || performance.now() - readAt <= 150) return;
        // A 1280×720 picture is read at 720×405; a narrower one is not enlarged.
        const scale = Math.min(1, 720 / view.videoWidth);
        const text = read(view, view.videoWidth * scale, view.videoHeight * scale);
        readAt = performance.now();
        if (text) accept(text);
      };
      if (counts()) say('Point the camera at the attendee’s K.X QR.');
      requestAnimationFrame(look);
    } catch (failure) {
      // An outdated run must not stop the camera of the one that replaced it.
      if (!counts()) return;
      stop();
      say(
        (failure as Error).name === 'NotAllowedError'
          ? 'Camera permission was declined. Use a QR image or the seven-digit backup.'
          : 'Could not start this camera. Try again, use a QR image, or enter the seven-digit backup.',
      );
    }
  };

  const image = async (file: File | undefined): Promise<void> => {
    // Cancelling the file picker gives no file. A running camera then carries on, as it does after
    // the refusal below, because `begin` comes later.
    if (!file?.size) return;
    if (!pictureTypes.includes(file.type) || file.size > 12 * 1_048_576)
      throw new Error('Choose a QR image smaller than 12 MB.');
    const counts = begin();
    const read = await qrReader();
    // A file that is no picture contains no code either.
    const bitmap = await createImageBitmap(file).catch(() => undefined);
    // A 4000×3000 photo gives 0.4 and is read at 1600×1200.
    const scale = bitmap ? Math.min(1, 1600 / Math.max(bitmap.width, bitmap.height)) : 0;
    const text = bitmap && counts() ? read(bitmap, bitmap.width * scale, bitmap.height * scale) : '';
    bitmap?.close();
    if (text) accept(text);
    else if (counts()) say('No QR found in that image. Try a clearer image or enter the seven-digit code.');
  };

  find('[data-action=retry-camera]').addEventListener('click', (press) => {
    press.preventDefault();
    void camera();
  });
  chooser.addEventListener('change', () => {
    // `image` gets its file before the field is emptied. What it throws, such as a refused type or
    // a decoder that did not load, becomes a toast.
    image(chooser.files?.[0]).catch((failure) => toast(messageOf(failure)));
    // Empties the field, so that the same file can be chosen again.
    chooser.value = '';
  });
  // The dialog element outlives this scanner, so the listener has to remove itself.
  dialog.addEventListener('close', function closed() {
    // This may be the late `close` event of the dialog that was open before.
    if (dialog.open && view.isConnected) return;
    stop();
    dialog.removeEventListener('close', closed);
  });
  // Fetches the decoder ahead of use. A failure is ignored here, because each run asks again and
  // reports its own.
  qrReader().catch(() => {});
};
