/** Shared by open work, availability and qualifications: their frame, their labels, and the sending of their forms. */
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { fromRecord } from '../../kit/forms/implied-choice.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import { deskHead, linkButton, panel, workSpace } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { OfferedPay } from '../../records/open-work-records.ts';
import { type ToolTab, toolTabs } from '../shared/tool-tabs.ts';
import './open-work.css';

export const toolSpace = (body: Value): Markup =>
  workSpace(body, { className: 'crew-opportunities', attributes: html`data-crew-tools` });

interface ToolHead {
  title: string;
  line: string;
  back?: WayBack;
  attributes?: Markup;
}

export const toolPage = (tool: ToolTab, head: ToolHead, body: Value): Markup =>
  toolSpace([deskHead(head), toolTabs(tool), body]);

export const failedPage = (failure: unknown): Markup =>
  toolPage(
    'opportunities',
    { title: 'Crew opportunities', line: 'Your account and access stay unchanged.' },
    panel('Could not open this tool', tryAgain(failure, html`data-crew-retry`, linkButton('#/me', 'Review account'))),
  );

/* ---- Labels ---- */

export const hoursLabel = (from: string, to: string): string => `${clockText(from)} – ${clockText(to)}`;

export const zonedLabel = (instant: string | undefined, zone?: string): string =>
  Number.isNaN(Date.parse(instant ?? ''))
    ? 'No deadline recorded'
    : `${instantLabel(instant, { zone })} · ${eventLocalTimeLabel(zone)}`;

export const payLabel = (terms: OfferedPay): string => {
  const { compensation, payoutRate, payoutBasis, expectedPayout, benefits } = terms;
  const amount = (cents: number | null | undefined) => moneyLabel(cents, { currency: terms.currency || 'USD' });
  if (compensation === 'paid' && Number.isInteger(payoutRate)) {
    if (payoutBasis !== 'hourly') return `${amount(payoutRate)} flat`;
    return `${amount(payoutRate)} / hour${Number.isInteger(expectedPayout) ? ` · expected ${amount(expectedPayout)}` : ''}`;
  }
  const more = benefits ? ` · ${benefits}` : '';
  if (compensation === 'benefit') return `Benefit only${more}`;
  return compensation === 'unpaid' ? `Unpaid / volunteer${more}` : 'Compensation unconfirmed';
};

/* ---- Forms ---- */

export const unsavedQuestion = html`data-unsaved-question="Leave these unsaved work-tool changes?"`;

/** For forms that ask about unsaved typing before the page is left. */
export const guarded = html`data-crew-guarded ${unsavedQuestion}`;

/** A field for a time zone, with the zones known to the browser. */
export const zoneField = (label: string, zone: string): Markup =>
  html`<label>${label}<input name="timeZone" value="${zone}" list="crew-time-zones" autocomplete="off" required></label>
    <datalist id="crew-time-zones">${(Intl.supportedValuesOf?.('timeZone') ?? [sceneZone]).map(
      (name) => html`<option value="${name}">${spaced(name).replaceAll('/', ' · ')}</option>`,
    )}</datalist>`;

/** Lets a value that the page has filled in count as typed, so that it stays over a redraw. */
export const markFilled = (field: Element): void =>
  void field.dispatchEvent(new CustomEvent('input', { bubbles: true, detail: fromRecord }));

/** Fills in a form's fields as the member would. */
export const typeInto = (form: HTMLFormElement, values: Record<string, string>): void => {
  for (const [name, value] of Object.entries(values)) {
    const field = form.elements.namedItem(name);
    if (!(field instanceof Element)) continue;
    (field as HTMLInputElement).value = value;
    markFilled(field);
  }
};

/** For a form into which the page puts a record: tells the record's values from the member's typing. */
export const fillable = () => {
  let filled = '';
  const contentOf = (form: HTMLFormElement): string => JSON.stringify([...new FormData(form)]);
  const isTypedIn = (form: HTMLFormElement): boolean => hasTyping(form) && contentOf(form) !== filled;
  return {
    isTypedIn,
    /** Call it after the page has filled in the form. */
    filledIn(form: HTMLFormElement): void {
      filled = contentOf(form);
    },
    /** Asks before another record replaces typing. */
    mayReplace: (form: HTMLFormElement): boolean =>
      mayDropTyping(isTypedIn(form) ? [form] : [], 'Replace what u typed in the form? It is not saved yet.'),
  };
};

/** Disables the page during a write, as it is redrawn afterwards. */
export const working = async <Answer>(form: HTMLFormElement, write: () => Promise<Answer>): Promise<Answer> => {
  const pressed = form.querySelector('[type=submit]') as HTMLElement;
  const label = pressed.textContent;
  pressed.textContent = 'Working…';
  try {
    return await whileDisabled([...(form.closest('[data-crew-tools]')?.querySelectorAll('form') ?? [])], write);
  } catch (failure) {
    const clocks = presentForm(form).querySelector('[data-clock-options]');
    if (clocks && /occurs twice|does not exist/.test(messageOf(failure))) unfold(clocks);
    throw failure;
  } finally {
    pressed.textContent = label;
  }
};

export const scrollToForm = (form: HTMLElement): void =>
  form.scrollIntoView({
    block: 'center',
    behavior: matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth',
  });

/** Searches when typing pauses. Answers for an older text, or after the page was left, are dropped. */
export const searchAfterPause = <Answer>(
  search: (text: string) => Promise<Answer>,
  found: (answer: Answer, form: HTMLFormElement) => void,
  failed: (message: string, form: HTMLFormElement) => void,
) => {
  let timer = 0;
  return (field: HTMLElement): void => {
    const { value } = field as HTMLInputElement;
    const form = field.closest('form') as HTMLFormElement;
    const counts = () => field.isConnected && (field as HTMLInputElement).value === value;
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      if (!counts()) return;
      search(value).then(
        (answer) => counts() && found(answer, form),
        (failure) => counts() && failed(messageOf(failure), form),
      );
    }, 250);
  };
};
