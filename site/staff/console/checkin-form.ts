/** The console's door tab: look a member up by their code, then record the entry. */
import { messageOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import {
  actions,
  button,
  cluster,
  formFrame,
  formGrid,
  hint,
  note,
  sectionHead,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { avatar } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday, now } from '../../kit/time/scene-clock.ts';
import type { CheckinPreview, ListedShow } from '../../records/console-records.ts';

/**
 * Draws the door form and runs the desk behind it: a code is typed or scanned, looked up for a
 * preview, and then sent as a check-in. The member found last is kept in `shown`, and editing the
 * code or changing the show clears it and drops a lookup that is still running, so a preview does
 * not outlive its code. The check-in itself is sent from the form's fields; `shown` only supplies
 * the wording of the success message. The empty first admission, together with `required`, forces
 * a deliberate choice.
 */
const admissions = { '': 'Choose the admission', paid: 'Paid ticket', cash: 'Cash', comp: 'Comp', free: 'Free show' };
const reEntry = 'Already checked in. Re-entry does not add attendance.';

/** In milliseconds. Some shows, and their doors, are open until the morning. */
const longestNight = 8 * 3_600_000;

/** The list also contains past shows, whose attendance can be corrected. */
export const checkinFormMarkup = (events: readonly ListedShow[], chosen: string): Markup => {
  // Dates are compared as year-month-day text. At 02:00, eight hours back is still yesterday, so
  // yesterday's shows are offered beside today's; at 09:00 only today's are left. Later dates are
  // excluded.
  const shows = events.filter(({ date }) => date >= localToday(now() - longestNight) && date <= localToday());
  const noChoice = shows.length ? 'Choose today’s show' : 'No eligible shows today';
  // A remembered show is selected only while it is still in the list. Otherwise the value is empty
  // and, as the field is required, a show has to be chosen again.
  return formFrame({
    boxed: true,
    className: 'console-door',
    attributes: html`id="checkin-form"`,
    body: [
      sectionHead('Check in an attendee'),
      searchableSelect(
        'eventId',
        'Show',
        shows.map(({ id, title, date }) => [id, `${title} / ${dayLabel(date)}`]),
        {
          value: shows.some(({ id }) => id === chosen) ? chosen : '',
          required: true,
          empty: noChoice,
          placeholder: noChoice,
        },
      ),
      actions(button('Scan attendee QR', { action: 'scan-checkin' })),
      input(
        'memberCode',
        'Seven-digit backup or scanned QR',
        '',
        'text',
        html`required maxlength="80" autocomplete="off"`,
      ),
      actions(button('Look up attendee', { action: 'preview-checkin' })),
      html`<div role="status" data-checkin-member></div>`,
      formGrid([
        selectField('admission', 'Verified admission', Object.entries(admissions), '', { attributes: html`required` }),
        input('evidence', 'How it was verified', '', 'text', html`required maxlength="1000"`),
      ]),
      consent('confirmed', 'I verified this person, and they are entering.'),
    ],
    actions: submitButton('Complete check-in'),
  });
};

/** The answer to a check-in contains no name, so the message uses the member who was looked up before. */
const recorded = (shown?: CheckinPreview): string => {
  // Happens when the form is sent without a successful lookup of the present code.
  if (!shown) return 'Checked in.';
  return shown.alreadyCheckedIn ? reEntry : `${shown.member.display_name} is checked in.`;
};

const holder = ({ member, alreadyCheckedIn }: CheckinPreview): Markup =>
  cluster([
    avatar(member),
    html`<div><strong>${member.display_name}</strong> @${member.username}${hint(alreadyCheckedIn ? reEntry : 'Confirm this is the attendee, then verify admission below.')}</div>`,
  ]);

/**
 * The remembered show and member belong to the desk and not to the form, so they survive a redraw
 * until `mount` clears the member.
 */
export const createCheckinDesk = (shell: ScreenHelpers) => {
  const lookups = loadGuard();
  let show = '';
  /** The member whose code is in the form. */
  let shown: CheckinPreview | undefined;

  // Searched anew on each call, because a redraw replaces the form. It gives `null` when the form
  // is not on the page.
  const field = (name: string) => document.querySelector<HTMLInputElement>(`#checkin-form [name=${name}]`);
  const result = (markup: Markup): void => {
    const line = document.querySelector('[data-checkin-member]');
    if (line) fill(line, markup);
  };

  /** Returns `true` if the member with the present code is shown. */
  const preview = async (): Promise<boolean> => {
    const eventId = field('eventId')?.value;
    const memberCode = field('memberCode')?.value;
    // Only a missing form stops here; an empty code is still sent and left to the server to judge.
    if (memberCode === undefined) return false;
    const isNewest = lookups.begin();
    // The old member goes before the request starts, so a check-in sent meanwhile is not reported
    // under the wrong name.
    shown = undefined;
    result(hint('Checking code…'));
    try {
      const found = await shell.api<CheckinPreview>('/admin/checkin-preview', 'POST', { eventId, memberCode });
      // The code or show may have changed during the wait, and a late answer must not replace the
      // newer state.
      if (!isNewest()) return false;
      shown = found;
      result(holder(found));
      return true;
    } catch (failure) {
      // An outdated failure is dropped silently. A current one is shown in the form and also
      // thrown, so that the caller can report it.
      if (!isNewest()) return false;
      result(note('warning', messageOf(failure)));
      throw failure;
    }
  };

  const scanned = async (text: string): Promise<void> => {
    const code = field('memberCode');
    if (!code) return;
    code.value = text;
    // Setting a value by script fires no event, so it is sent by hand. It runs `forget` through
    // the listener from `mount`, and must come before `preview`, whose lookup would otherwise be
    // dropped at once.
    code.dispatchEvent(new Event('input', { bubbles: true }));
    if (await preview()) shell.toast('Member found. Verify admission before completing check-in.');
  };

  return {
    /** The show that was last chosen. */
    show: () => show,
    preview,

    async scan(): Promise<void> {
      // The scanner code is loaded only when someone scans.
      const { openScanner } = await import('../../kit/scanner/scanner.ts');
      openScanner(shell, (text) => scanned(text).catch((failure) => shell.toast(messageOf(failure))));
    },

    mount(root: ParentNode): void {
      // Resets the three things that belong together: the running lookup, the remembered member
      // and the line that shows them.
      const forget = (): void => {
        lookups.drop();
        shown = undefined;
        result(nothing);
      };
      // A newly drawn form has an empty code, so a member from the form before it must not remain.
      forget();
      root.querySelector('#checkin-form [name=memberCode]')?.addEventListener('input', forget);
      root.querySelector('#checkin-form [name=eventId]')?.addEventListener('change', ({ target }) => {
        show = (target as HTMLSelectElement).value;
        forget();
      });
    },

    form: sending({
      onConflict: 'kept',
      async send(_: HTMLFormElement, data: FormData, requestId: string) {
        // Remember the member: the next code may be looked up during this save.
        const entering = shown;
        // The order matters: `confirmed` follows the form's entries and replaces the checkbox's
        // text with a boolean. An unticked box is absent from the form data and so becomes
        // `false`.
        await shell.api('/admin/checkin', 'POST', {
          ...Object.fromEntries(data),
          confirmed: data.has('confirmed'),
          requestId,
        });
        // Handed on to `saved`, which words the message from it.
        return entering;
      },
      saved: (entering) => drawAfterWrite(shell, { message: recorded(entering) }),
    }),
  };
};
