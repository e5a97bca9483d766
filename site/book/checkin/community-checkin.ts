/** The check-in code dialog. It counts down, and notices when the door has used the code. */
import { path } from '../../kit/answers.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { actions, button, linkButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type { CheckinCode, CheckinStatus } from '../../records/participation-records.ts';
import './checkin.css';

const done = button('Done', { kind: 'primary', attributes: html`data-checkin-done` });

const codeMarkup = ({ qrImage, code }: CheckinCode, eventId: string): Markup =>
  html`<div class="kx-door-code">
    <h2>Your Check-In Code</h2>
    <p role="status" data-code-state>Ready to scan</p>
    <div class="kx-checkin-credentials">
      <div class="kx-door-pass">
        <img class="member-qr" src="${qrImage}" alt="Your temporary K.X member check-in QR">
        <p><small>Seven-digit backup</small> <strong class="backup-code">${code}</strong></p>
      </div>
      <p data-code-timer></p>
      ${actions([
        button('Copy backup code', { action: 'copy-code', attributes: html`data-code="${code}"` }),
        button('Generate a fresh code', { action: 'member-code', id: eventId }),
      ])}
      <p class="muted small">Show this to door staff after admission is verified.</p>
    </div>
    <div class="kx-checkin-confirmation" hidden></div>
  </div>`;

const verifiedMark = html`<svg class="kx-verified-mark" viewBox="0 0 64 64" aria-hidden="true"><circle cx="32" cy="32" r="29" pathLength="1"/><path d="m19 33 9 9 17-19" pathLength="1"/></svg>`;

const confirmation = ({ alreadyCheckedIn, title, eventId = '' }: CheckinStatus): Markup =>
  html`${!alreadyCheckedIn && verifiedMark}<strong>${title}</strong>${actions([linkButton(path`#/event/${eventId}`, 'View show'), done])}`;

const minutesAndSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

export const createCheckinUI = ({ api, modal, dialog, state, render, refresh }: ScreenHelpers) => {
  const requests = loadGuard();
  let timer: ReturnType<typeof setInterval> | undefined;
  /** The address of a page that was drawn before its reader was checked in, and must be drawn again. */
  let outdated = '';

  const show = (markup: Markup): HTMLElement => {
    clearInterval(timer);
    modal(markup);
    dialog.dataset.kxOverlay = 'checkin';
    return dialog.querySelector('.kx-door-code') as HTMLElement;
  };

  const watch = (box: HTMLElement, { expires, receipt }: CheckinCode): void => {
    const part = (hook: string) => box.querySelector(hook) as HTMLElement;
    const stateLine = part('[data-code-state]');
    const timerLine = part('[data-code-timer]');
    const isShown = () => dialog.open && box.isConnected;
    let ticks = 0;
    let isAsking = false;

    const confirm = (status: CheckinStatus): void => {
      clearInterval(timer);
      box.dataset.codeState = 'verified';
      stateLine.textContent = status.alreadyCheckedIn ? 'Already checked in' : 'Check-in verified';
      timerLine.textContent = '';
      const credentials = part('.kx-checkin-credentials');
      const confirmed = part('.kx-checkin-confirmation');
      confirmed.style.minHeight = `${credentials.offsetHeight}px`;
      fill(confirmed, confirmation(status));
      credentials.hidden = true;
      confirmed.hidden = false;
      confirmed.querySelector('button')?.focus({ preventScroll: true });
      if (status.alreadyCheckedIn) return;
      // Checking in earned a sticker, so the stored copy of the book is outdated.
      delete state.ownerBookSnapshot;
      outdated = location.hash;
      // The member's own page counts their attendance by the session.
      refresh().catch(() => {});
    };

    const tick = async (): Promise<void> => {
      if (!isShown()) return clearInterval(timer);
      // The server sends its time in whole seconds, so the real time can be up to a second later than `now`.
      const left = Math.max(0, Math.floor((expires - now()) / 1000));
      timerLine.textContent = left ? `Expires in ${minutesAndSeconds(left)}` : '';
      if (!left && box.dataset.codeState !== 'expired') {
        box.dataset.codeState = 'expired';
        stateLine.textContent = 'Code expired';
      }
      if (isAsking || !receipt || ++ticks % 3) return;
      // Keep asking for a minute: the code may have been scanned in its last seconds.
      if (now() > expires + 60_000) return clearInterval(timer);
      isAsking = true;
      const status = await api<CheckinStatus>(path`/checkin-status?receipt=${receipt}`).catch(() => undefined);
      isAsking = false;
      if (status?.verified && isShown()) confirm(status);
    };
    timer = setInterval(tick, 1000);
    void tick();
  };

  return {
    /** Shows a code for one show. With an empty id, the code is valid at any door. */
    async memberCode(eventId: string): Promise<void> {
      const isNewest = requests.begin();
      const asked = location.hash;
      const isWanted = () => isNewest() && location.hash === asked;
      const status = eventId
        ? await api<CheckinStatus>(path`/checkin-status?eventId=${eventId}`).catch(() => undefined)
        : undefined;
      if (!isWanted()) return;
      if (status?.verified) {
        show(
          html`<div class="kx-door-code"><h2>Already checked in</h2><div class="kx-checkin-confirmation"><strong>${status.title}</strong>${done}</div></div>`,
        );
        return;
      }
      const code = await api<CheckinCode>('/checkin-code', 'POST', { eventId });
      if (isWanted()) watch(show(codeMarkup(code, eventId)), code);
    },

    closed(): void {
      requests.drop();
      clearInterval(timer);
      if (dialog.dataset.kxOverlay === 'checkin') delete dialog.dataset.kxOverlay;
      if (outdated && outdated === location.hash) void render({ again: 'read' });
      outdated = '';
    },
  };
};
