/** The crew brief of a week or of one show, in a dialog, with its text ready to paste into the crew's chat. */
import { calendarFlyer } from '../../crew/shared/workspace-flyers.ts';
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { copyText } from '../../kit/page/copy.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { button, dialogFrame, fold, stack, statusLine } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CrewBrief, CrewBriefCard } from '../../records/calendar-records.ts';
import { crewRoleMarkup } from '../../staffing/shared/crew-roles.ts';
import './crew-brief.css';

const date = (day: string): string => dayLabel(day, { empty: 'No date' });

/**
 * The show's date is renamed `day` here because `date` is the formatting function above. A call
 * names its own date only if that differs: for a show on March 5, a call on March 4 gets its date
 * added, and one on March 5 does not.
 */
const card = ({ title, date: day, venue, flyer, calls, tasks }: CrewBriefCard): Markup =>
  html`<article>
    <header>${calendarFlyer(flyer)}<div><h3>${title}</h3><p>${[date(day), venue].filter(Boolean).join(' · ')}</p></div></header>
    ${
      calls.length > 0 &&
      html`<ul class="crew-brief-calls">${calls.map(
        ({ role, call, date: other }) =>
          html`<li>${crewRoleMarkup(role)} · ${clockText(call) || 'Call time unconfirmed'}${other && other !== day && ` · ${date(other)}`}</li>`,
      )}</ul>`
    }
    ${
      tasks.length
        ? html`<ul class="crew-brief-tasks">${tasks.map(
            ({ title, owner, due }) =>
              html`<li><strong>${title}</strong> <small>${owner || 'Unassigned'}${due && ` · Due ${date(due)}`}</small></li>`,
          )}</ul>`
        : html`<p>No open assignments.</p>`
    }
  </article>`;

/**
 * The third argument of `map` is the whole list, of which only the length is used: the second of
 * three chunks reads "Message 2 of 3". HTML drops one newline right after the opening tag of a
 * textarea, so the one added here is lost in place of a newline with which the chunk itself may
 * begin.
 */
const message = (chunk: string, at: number, { length }: readonly string[]): Markup =>
  html`<div class="copy-box">
    <label>Message ${at + 1} of ${length}<textarea readonly aria-label="Discord message ${at + 1}">${'\n'}${chunk}</textarea></label>
    <div>${button(length === 1 ? 'Copy task list' : `Copy message ${at + 1}`, { small: true, attributes: html`data-copy-message` })}</div>
  </div>`;

/**
 * `week` decides the form of the dialog: with it there is a date field to switch weeks and a range
 * in the header, without it the brief is that of a single show.
 */
const briefMarkup = ({ week, showCount, taskCount, cards, chunks }: CrewBrief): Markup =>
  dialogFrame({
    className: 'crew-brief-dialog',
    title: 'Crew brief',
    body: [
      html`<p class="muted small">
        ${showCount} ${showCount === 1 ? 'show' : 'shows'} · ${taskCount} open assignments.
        Review before sharing with your crew. Private notes, feedback and delivery links are excluded.
      </p>`,
      week &&
        html`<form data-brief-week>${input('week', 'Week containing', week.start, 'date', html`required`)}${button('Show week', { submit: true })}</form>`,
      cards.length > 0 &&
        html`<section class="crew-brief">
          <header><strong>Morvane.Nightfold</strong> <span>${week ? `${date(week.start)} – ${date(week.end)}` : 'Show crew brief'}</span></header>
          ${cards.map(card)}
        </section>`,
      fold('Copy Discord text', stack(chunks.map(message))),
      statusLine('', { attributes: html`data-brief-status` }),
    ],
    foot: html`<form method="dialog">${button('Close', { submit: true, attributes: html`aria-label="Close task list"` })}</form>`,
  });

/**
 * The one key becomes the query string of the request: `{ week: '2027-03-01' }` asks for
 * `?week=2027-03-01`.
 */
type BriefQuery = { week: string } | { eventId: string };

/**
 * Throws an error if the brief cannot be read. An answer is dropped if the page or the dialog was left in the meantime.
 */
export const openCrewBrief = async (
  shell: Pick<ScreenHelpers, 'api' | 'modal' | 'dialog'>,
  query: BriefQuery,
  previous?: Element,
): Promise<void> => {
  // Has to be taken before the request, as it is asked afterwards whether the member is still in
  // the same place.
  const isHere = fromHere();
  const brief = await shell.api<CrewBrief>(`/workspace/discord?${new URLSearchParams(query)}`);
  // `previous` is the frame in which another week was asked for. Both tests are needed: a newer
  // dialog may have taken the frame's place, and a closed dialog can still hold its content.
  if (!isHere() || (previous && !(previous.isConnected && shell.dialog.open))) return;
  if (previous) forgetTyping(previous);
  shell.modal(briefMarkup(brief));

  // The listeners belong to the frame just drawn and not to `shell.dialog`, which is used again
  // for the next week. There they would add up, and one press would be handled several times.
  const frame = shell.dialog.querySelector('.crew-brief-dialog') as HTMLElement;
  // The status line comes last in the body, after all cards, so it is scrolled into view or the
  // message could go unnoticed in a long brief.
  const say = (text: string): void => {
    const line = frame.querySelector('[data-brief-status]') as Element;
    line.textContent = text;
    line.scrollIntoView({ block: 'nearest' });
  };
  frame.addEventListener('submit', (event) => {
    const form = event.target as HTMLFormElement;
    // The Close button sits in a form with the method `dialog`. Returning before `preventDefault`
    // leaves it to the browser to close the dialog.
    if (form.method === 'dialog') return;
    event.preventDefault();
    const week = String(new FormData(form).get('week'));
    // Opens the brief anew with this frame as `previous`. If that fails, this frame is still
    // there, and the error is told in its own status line.
    whileDisabled([...form.querySelectorAll('button')], () => openCrewBrief(shell, { week }, frame)).catch((failure) =>
      say(messageOf(failure)),
    );
  });
  frame.addEventListener('click', async ({ target }) => {
    // Goes from the pressed button up to its box and down to the text. A click anywhere else ends
    // in `undefined`.
    const text = (target as Element).closest('[data-copy-message]')?.closest('.copy-box')?.querySelector('textarea');
    if (!text) return;
    say(
      (await copyText(text.value, text))
        ? 'Copied. Ready to paste into Discord.'
        : 'Select and copy the highlighted text with your device’s copy command.',
    );
  });
};
