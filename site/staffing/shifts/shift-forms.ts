/** Sends the forms of the shift pages, one write at a time. */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine, goOn, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { fill, html } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Replacements, ShiftAnswer, ShiftOffer, ShiftTexts } from '../../records/shift-records.ts';
import { foldAskedFor } from '../shared/long-form.ts';

export type Helpers = Pick<ScreenHelpers, 'api' | 'state' | 'render' | 'toast' | 'go'>;

/** Disables the page during a write, so that nothing typed is lost when it is redrawn. */
const working = async <Answer>(form: HTMLFormElement, write: () => Promise<Answer>): Promise<Answer> => {
  const button = form.querySelector('[type=submit]') as HTMLButtonElement;
  const { textContent } = button;
  button.textContent = 'Working…';
  try {
    // The element that shiftFrame marks with data-shift-tools surrounds the whole page, so every
    // form inside it is disabled, not just the one being sent. For a form outside such an element
    // the list is empty.
    return await whileDisabled([...(form.closest('[data-shift-tools]')?.querySelectorAll('form') ?? [])], write);
  } finally {
    // Runs after a failure too, so a refused form gets its own label back.
    button.textContent = textContent;
  }
};

/** The name of the checkbox that a refusal asks to tick. */
const untickedBox = (message: string): string | undefined => {
  // The longer prefix has to be tested first. A message starting with "Confirm u reviewed the age"
  // also starts with "Confirm u reviewed", so in the other order it would point to confirmTerms.
  if (message.startsWith('Confirm u reviewed the age')) return 'requirementsConfirmed';
  return message.startsWith('Confirm u reviewed') ? 'confirmTerms' : undefined;
};

export const createShiftForms = (shell: Helpers) => {
  const { api, go } = shell;
  const open = (form: HTMLFormElement, id: string) => goOn(form, path`#/work/shifts/${id}`, go);

  const shared = {
    beside: ({ dataset }) => [dataset.revision, dataset.shiftAction],
    onConflict: 'drawn',
    elsewhere: 'Shift saved.',
  } satisfies Partial<Sending<unknown>>;

  // Builds the body that the action and swap forms have in common. The named entries come after
  // the spread, so they win over fields of the same name. An unticked checkbox is absent from form
  // data, so has() turns it into false; a request leaves the confirmation undefined. The revision
  // is text in the data attribute and becomes a number here.
  const answer = (form: HTMLFormElement, data: FormData, action: string, unticked: string): ShiftAnswer => {
    const accepts = action.startsWith('accept');
    // Thrown before working() starts, so nothing is sent or disabled. The texts of both callers
    // begin with "Confirm u reviewed", which untickedBox maps to confirmTerms; a new wording has
    // to keep that beginning.
    if (accepts && !data.has('confirmTerms')) throw new Error(unticked);
    return {
      ...Object.fromEntries(data),
      action,
      requirementsConfirmed: action === 'request' ? undefined : data.has('requirementsConfirmed'),
      revision: Number(form.dataset.revision),
    };
  };

  return {
    filters: sending({
      staysUnsaved: true,
      // Empty fields stay in the address, as in "?q=&role=door", and the list page treats an empty
      // parameter like an absent one.
      send: (_, data) => go(`#/work/shifts?${new URLSearchParams([...data] as string[][])}`),
    }),

    action: sending({
      ...shared,
      fieldOf: untickedBox,
      send(form, data, requestId) {
        const { id = '', shiftAction = '' } = form.dataset;
        const body = answer(form, data, shiftAction, 'Confirm u reviewed the terms before accepting.');
        return working(form, () => api<{ id: string }>(path`/workspace/shifts/${id}`, 'POST', { ...body, requestId }));
      },
      async saved({ id }, form) {
        // If the answer names another shift, the member is taken to that one. Otherwise the page
        // is redrawn, and the wait matters: focus set any earlier would land on a receipt that the
        // redrawing replaces.
        if (id !== form.dataset.id) return open(form, id);
        await drawAfterWrite(shell);
        // The form for the reply is gone, so the focus moves to the message about it.
        document.querySelector<HTMLElement>('.shift-receipt')?.focus();
      },
    }),

    editor: sending({
      ...shared,
      fieldOf(message) {
        if (message.includes('require admin approval')) return 'compensation';
        return foldAskedFor(message, 'deadlineFold') ?? (message.startsWith('The expected end') ? 'out' : undefined);
      },
      send(form, data, requestId) {
        const { id, revision } = form.dataset;
        // Object.fromEntries keeps one value per name, so of two ticked requirements only the last
        // would survive; getAll after the spread restores the whole list. In the same way
        // cashDuties turns from a checkbox's text, or nothing, into a boolean.
        const body: ShiftOffer = {
          ...(Object.fromEntries(data) as ShiftTexts),
          requirements: data.getAll('requirements').map(String),
          cashDuties: data.has('cashDuties'),
          currency: 'USD',
          revision: Number(revision),
          requestId,
        };
        const address = id ? path`/workspace/shifts/${id}` : '/workspace/shifts';
        return working(form, () => api<{ id: string }>(address, id ? 'PUT' : 'POST', body));
      },
      saved: ({ id }, form) => open(form, id),
      listedIn(form) {
        const { eventId } = textsOf(new FormData(form), 'eventId');
        return form.dataset.id ? undefined : ['the show’s shifts', path`#/work/shifts?view=coverage&show=${eventId}`];
      },
      failed(message, form) {
        const clocks = form.querySelector('[data-clock-options]');
        if (clocks && message.includes('occurs twice')) unfold(clocks);
      },
    }),

    swap: sending({
      ...shared,
      fieldOf: untickedBox,
      send(form, data) {
        const { id = '', shiftSwap = '' } = form.dataset;
        const body = answer(form, data, shiftSwap, 'Confirm u reviewed the replacement terms.');
        return working(form, () => api(path`/workspace/agency/shift-swap/${id}`, 'POST', body));
      },
      // A new request leads to the list of requests, with "swaps" standing where open() expects an
      // id; other swap actions redraw the page they were sent from.
      saved: (_, form) => (form.dataset.shiftSwap === 'request' ? open(form, 'swaps') : drawAfterWrite(shell)),
    }),
  };
};

/** Suggests people who could take over a shift. Any other username can still be typed. */
export const findReplacements = ({ api }: Pick<Helpers, 'api'>, button: HTMLButtonElement): Promise<void> =>
  whileDisabled([button], async () => {
    const form = button.form as HTMLFormElement;
    const status = form.querySelector('.status-line') as HTMLElement;
    for (const line of [status, errorLine(form)]) line.textContent = '';
    try {
      const { members } = await api<Replacements>(path`/workspace/agency/shift-swap/${form.dataset.id ?? ''}`);
      fill(
        form.querySelector('datalist') as Element,
        html`${members.map(({ username, name }) => html`<option value="${username}">${name}</option>`)}`,
      );
      status.textContent = members.length
        ? `Qualified: ${members.length}. Choose among the field’s suggestions.`
        : 'No qualified replacements are available to select.';
      form.querySelector<HTMLElement>('[name=replacement]')?.focus();
    } catch (failure) {
      // A failed search ends here as text in the form, so the returned promise does not reject
      // because of it.
      errorLine(form).textContent = messageOf(failure);
    }
  });
