/**
 * Offers and reservations: reserving, acting on a reservation, its QR code, and the polling that keeps its page
 * current.
 */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { keepFocusOnPress, whileDisabled } from '../../kit/forms/disabling.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { formSaved, hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { button, hint, note } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { type Poller, poll } from '../../kit/sync/poller.ts';
import type {
  BenefitCode,
  BenefitReservation,
  BenefitWish,
  MemberBenefits,
  ReservationAction,
} from '../../records/benefit-records.ts';
import { benefitSending } from './benefit-form.ts';
import { backToRewards, stateChip, stateLabel } from './benefit-words.ts';
import { offerPage } from './offer-page.ts';
import { reservationPage } from './reservation-page.ts';

const pageOf = (inside: Element): HTMLElement => inside.closest('[data-benefit-detail]') as HTMLElement;
/**
 * The id comes from the page's own attribute, so polling, the code and actions all address the
 * reservation that is drawn.
 */
const addressOf = (page: HTMLElement): string => path`/benefits/reservations/${page.dataset.benefitDetail ?? ''}`;
/**
 * Forms with unsaved input, in the whole document and not just on the reservation page.
 */
const typedForms = (): Element[] => [...document.querySelectorAll('[data-benefit-form]')].filter(hasTyping);

export const createBenefitsUI = (shell: ScreenHelpers) => {
  const { api, state, render, toast } = shell;
  // The poller of the mounted reservation page. Only the last one is kept, so `stop` has to come
  // before another page is mounted.
  let watch: Poller | undefined;
  keepFocusOnPress('[data-benefit-form] [type=submit]');

  // Compares the drawn reservation with the server's. A change is announced and the page is not
  // drawn again by itself, so typed input survives until the reader chooses to reload.
  const startWatch = (page: HTMLElement): Poller => {
    const part = (hook: string) => page.querySelector<HTMLElement>(hook);
    // Shows a message and hides or shows the QR code in the same step, so that a code is not left
    // visible beside a warning about its status.
    const say = (markup: Markup, hidesCode: boolean): void => {
      fill(part('[data-benefit-live-message]') as HTMLElement, markup);
      part('[data-benefit-code]')?.toggleAttribute('hidden', hidesCode);
    };
    const isForStaff = page.matches('.work-space');
    const poller = poll<Pick<BenefitReservation, 'revision'> & { state: string }>({
      every: 15_000,
      longest: 15_000,
      unseen: true,
      // No state ends the polling by itself. It stops when a change is found or when `stop` is
      // called.
      ends: () => false,
      shown: { revision: Number(page.dataset.revision), state: page.dataset.state ?? '' },
      load: () => api(addressOf(page) + (isForStaff ? '?staff=1' : '')),
      // Either value counts: going from revision 3 to 4 is a change even if the state is still
      // `reserved`.
      compare: ({ revision, state }) => [revision, state],
      apply({ state }) {
        // Stops at the first change, because the page now waits for a reload and further answers
        // would only repeat the warning.
        poller.stop();
        fill(part('[data-benefit-live]') as HTMLElement, stateChip(state, isForStaff));
        const reload = button('Reload current reservation', { small: true, attributes: html`data-benefit-reload` });
        say(note('warning', 'This reservation changed. ', { actions: reload }), true);
        // The code belongs to the outdated version, so it is removed and not just hidden. A new
        // one needs a freshly drawn page.
        part('[data-benefit-code]')?.remove();
        // These forms would still send the old revision from the page. Their fields stay as they
        // are, so input can be copied before the reload.
        for (const submit of page.querySelectorAll<HTMLButtonElement>('[data-benefit-form] [type=submit]'))
          submit.disabled = true;
        const next = part('[data-benefit-reload]');
        // If the focused button was just disabled, keyboard users would be stuck on it, so focus
        // moves to the reload button. Focus anywhere else is left alone.
        if (next && document.activeElement?.matches(':disabled')) focusAndReveal(next);
      },
      // Hides the code for as long as its status cannot be confirmed. The next check that finds no
      // change shows it again.
      failed: () =>
        say(note('warning', 'Could not refresh the current status. Staff must look it up before redemption.'), true),
      unchanged: () => say(nothing, false),
    });
    return poller;
  };

  return {
    async offer(id: string): Promise<Markup> {
      // Looks the offer up in the member's current list, so an id that is no longer offered ends
      // in the error below.
      const offer = (await api<MemberBenefits>('/benefits')).offers.find((one) => one.id === id);
      if (!offer) throw new Error('Benefit unavailable. Go back to Benefits to review current options.');
      return offerPage(offer);
    },

    async detail(id: string, staff: boolean): Promise<Markup> {
      const held = await api<BenefitReservation>(path`/benefits/reservations/${id}` + (staff ? '?staff=1' : ''));
      // A session without a user or permissions counts as no admin.
      const admin = Boolean(state.session.user?.permissions?.some(({ capability }) => capability === 'admin'));
      return reservationPage(held, { staff, admin });
    },

    mount(root: HTMLElement): void {
      const page = root.querySelector<HTMLElement>('[data-benefit-detail]');
      if (page) watch = startWatch(page);
    },
    stop: (): void => watch?.stop(),

    showCode: (pressed: HTMLButtonElement): Promise<void> =>
      whileDisabled([pressed], async () => {
        const page = pageOf(pressed);
        try {
          const { image, message } = await api<BenefitCode>(`${addressOf(page)}/code`);
          const holder = page.querySelector('[data-benefit-qr]');
          // The page may have been drawn anew or marked as changed while the code was loading.
          // Then there is no place for it, and the answer is dropped.
          if (!holder) return;
          fill(
            holder,
            html`<img src="${image}" alt="Benefit reservation QR for authorized staff lookup">${hint(message)}`,
          );
          holder.scrollIntoView({ block: 'nearest' });
        } catch (failure) {
          // Once the reader has left the page, the failure no longer concerns them.
          if (!page.isConnected) return;
          // The failure may mean that the reservation changed, so the page is drawn again, but
          // only if no input would be lost. If drawing fails too, that is ignored, so that the
          // toast still gives the first reason.
          if (!typedForms().length) await render({ again: 'saved' }).catch(() => {});
          toast(messageOf(failure));
        }
      }),

    async reload(): Promise<void> {
      const forms = typedForms();
      if (!mayDropTyping(forms, 'Reload and discard unsaved input?')) return;
      // The reader has agreed to lose this input, so the forms are marked as saved before the page
      // is drawn again.
      for (const form of forms) formSaved(form);
      await render();
    },

    forms: {
      reserve: benefitSending({
        // `requestId` is passed on with the wish. A form without a guests field sends 0, as
        // `Number(null)` is 0.
        send(_, data, requestId) {
          const body: BenefitWish = {
            requestId,
            ...textsOf(data, 'rewardId', 'eventId'),
            guests: Number(data.get('guests')),
          };
          return api<BenefitReservation>('/benefits/reserve', 'POST', body);
        },
        onConflict: 'drawn',
        saved: ({ id }, form) => goOn(form, path`#/benefit/${id}`, shell.go),
        elsewhere: 'Benefit reserved.',
        listedIn: ['your rewards', backToRewards.href],
      }),
      act: benefitSending({
        // Sends the revision that the page was drawn with, not the latest one, so the request says
        // which version the reader was looking at. Unticked boxes are absent from the data and
        // become `false`.
        send(form, data, operationId) {
          const action = form.dataset.benefitForm ?? '';
          return api<BenefitReservation>(addressOf(pageOf(form)), 'POST', {
            operationId,
            revision: Number(pageOf(form).dataset.revision),
            action,
            ...textsOf(data, 'reason'),
            verified: data.has('verified'),
            guests: Number(data.get('guests')),
            returnToStock: data.has('returnToStock'),
          } satisfies ReservationAction);
        },
        onConflict: 'kept',
        // Relies on the wording of the error: one that mentions "guest count" is tied to the
        // guests field, and others to no field.
        fieldOf: (message) => (message.includes('guest count') ? 'guests' : undefined),
        // Uses the state in the answer, not the requested action: `pending_approval` gives
        // "Benefit pending approval."
        saved: ({ state }) => drawAfterWrite(shell, { message: `Benefit ${stateLabel(state).toLowerCase()}.` }),
        // Somebody else may have changed it first: check now, so that the newer version is offered at once.
        failed: () => void watch?.now(),
      }),
    },
  };
};

export type BenefitsUI = ReturnType<typeof createBenefitsUI>;
