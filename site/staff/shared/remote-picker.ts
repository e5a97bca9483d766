/**
 * A picker whose choices come from the server, page by page, while one types. What is picked stands as chips, each
 * with a hidden field of the picker's name.
 *
 * What the person added and removed is kept apart from what the record holds, in a plain control that nobody sees.
 * So the kit carries it over a redraw like any typing, and it is laid over the newest record's chips.
 */
import { messageOf } from '../../kit/answers.ts';
import { latest } from '../../kit/latest.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { button, errorLine, hint } from '../../kit/parts.ts';
import type { ChoiceOption, ChoiceOptions } from '../../records/staff-records.ts';
import './remote-picker.css';

export interface RemotePicker {
  name: string;
  label: string;
  /** Which choices the server is asked for. */
  type: string;
  /** The ids that the record holds. */
  picked?: readonly string[];
  /** A choice replaces the chip (the default) or adds one; with `none` the screen is only told of it. */
  chips?: 'one' | 'many' | 'none';
  note?: Value;
  attributes?: Markup;
}

const chip = (name: string, id: string, label = id): Markup =>
  html`<span class="remote-chip"><input type="hidden" name="${name}" value="${id}"><span data-chip-label>${label}</span><button type="button" data-picker-verb="remove" aria-label="Remove selection" title="Remove selection">×</button></span>`;

const verbButton = (verb: string, label: string, attributes?: Markup): Markup =>
  button(label, { small: true, attributes: html`data-picker-verb="${verb}" ${attributes}` });

/** The search field belongs to no form: searching is not an edit, and Enter there sends nothing. */
export const remotePicker = ({
  name,
  label,
  type,
  picked = [],
  chips = 'one',
  note = 'Only explicitly selected chips are used. Search results never clear a selection.',
  attributes,
}: RemotePicker): Markup =>
  html`<fieldset class="remote-picker" data-key="${name}" data-remote-picker="${name}" data-type="${type}" data-chips="${chips}" data-picked="${JSON.stringify(picked)}" ${attributes}>
    <legend>${label}</legend>
    <input type="text" data-picker-edits hidden>
    <div class="remote-chips">${picked.map((id) => chip(name, id))}</div>
    <input type="search" form="none" data-picker-search aria-label="Search ${label.toLowerCase()}" placeholder="Search ${label.toLowerCase()}" autocomplete="off" maxlength="120">
    <div class="remote-choices" data-keep="choices">${hint('Loading choices…')}</div>
    <div class="remote-foot">
      ${hint(note)}
      <div class="actions" data-keep="pages">${verbButton('previous', 'Previous choices', html`hidden`)}${verbButton('more', 'More choices', html`hidden`)}</div>
    </div>
  </fieldset>`;

export interface ChoicesAsked {
  type: string;
  q: string;
  page: number;
  selected: string[];
}

interface Picking {
  load(asked: ChoicesAsked, picker: HTMLElement): Promise<ChoiceOptions>;
  /** Hears of every choice. */
  chosen?(name: string, option: ChoiceOption): void;
  signal: AbortSignal;
}

type Edits = [added: string[], removed: string[]];

const typingPause = 220;

const without = (ids: readonly string[], gone: readonly string[]): string[] => ids.filter((id) => !gone.includes(id));

const bindPicker = (picker: HTMLElement, { load, chosen, signal }: Picking) => {
  const part = <Kind extends HTMLElement = HTMLElement>(hook: string) => picker.querySelector<Kind>(hook) as Kind;
  const edits = () => part<HTMLInputElement>('[data-picker-edits]');
  const search = () => part<HTMLInputElement>('[data-picker-search]');
  const name = picker.dataset.remotePicker as string;
  const labels = new Map<string, string>();
  const loads = latest();
  let shown = { page: 1, items: [] as ChoiceOption[] };
  let timer: ReturnType<typeof setTimeout> | undefined;

  const recorded = (): string[] => JSON.parse(picker.dataset.picked as string);
  const picked = (): string[] => {
    const [added, removed]: Edits = edits().value ? JSON.parse(edits().value) : [[], []];
    if (picker.dataset.chips === 'one' && added.length) return added;
    return [...without(recorded(), [...added, ...removed]), ...added];
  };

  const drawChips = (): void => {
    const ids = picked();
    const chips = part('.remote-chips');
    const standing = [...chips.querySelectorAll('input')].map(({ value }) => value);
    // Chips that only learn their names stay, and so does the focus on them.
    if (JSON.stringify(standing) !== JSON.stringify(ids)) fill(chips, html`${ids.map((id) => chip(name, id))}`);
    chips.querySelectorAll('[data-chip-label]').forEach((words, at) => {
      words.textContent = labels.get(ids[at] as string) ?? (ids[at] as string);
    });
    if (picker.dataset.chips !== 'none')
      for (const choice of picker.querySelectorAll<HTMLElement>('[data-choice]'))
        choice.ariaPressed = String(ids.includes(choice.dataset.choice as string));
  };

  const pick = (ids: string[]): void => {
    const made: Edits = [without(ids, recorded()), without(recorded(), ids)];
    edits().value = made.flat().length ? JSON.stringify(made) : '';
    drawChips();
    edits().dispatchEvent(new Event('input', { bubbles: true }));
  };

  const show = (choices: Markup, { page = 1, more = false } = {}): void => {
    const hadFocus = picker.contains(document.activeElement);
    fill(part('.remote-choices'), choices);
    part('[data-picker-verb="previous"]').hidden = page === 1;
    part('[data-picker-verb="more"]').hidden = !more;
    const focused = document.activeElement as HTMLElement;
    if (hadFocus && (focused.hidden || !picker.contains(focused))) search().focus({ preventScroll: true });
  };

  const choiceButton = ({ id, label, detail }: ChoiceOption): Markup =>
    html`<button type="button" data-picker-verb="choose" data-choice="${id}"><span>${label}</span> ${detail && html`<small>${detail}</small>`}</button>`;

  const loadPage = async (page = 1): Promise<void> => {
    const isNewest = loads.begin();
    const isWanted = () => isNewest() && picker.isConnected && !signal.aborted;
    try {
      const asked = { type: picker.dataset.type as string, q: search().value, page, selected: picked() };
      const { items, more, selected = [] } = await load(asked, picker);
      if (!isWanted()) return;
      shown = { page, items };
      for (const { id, label } of [...items, ...selected]) labels.set(id, label);
      show(items.length ? html`${items.map(choiceButton)}` : hint('No matching choices.'), { page, more });
      drawChips();
    } catch (failure) {
      if (isWanted()) show(html`${errorLine(messageOf(failure))}${verbButton('retry', 'Retry choices')}`);
    }
  };

  const verbs: Record<string, (pressed: HTMLElement) => unknown> = {
    previous: () => loadPage(shown.page - 1),
    more: () => loadPage(shown.page + 1),
    retry: () => loadPage(),
    remove(pressed) {
      pick(without(picked(), [pressed.parentElement?.querySelector('input')?.value ?? '']));
      search().focus({ preventScroll: true });
    },
    choose({ dataset }) {
      const option = shown.items.find(({ id }) => id === dataset.choice);
      if (!option) return;
      const { chips } = picker.dataset;
      if (chips !== 'none') pick(chips === 'many' ? [...new Set([...picked(), option.id])] : [option.id]);
      chosen?.(name, option);
    },
  };

  picker.addEventListener(
    'click',
    ({ target }) => {
      const pressed = (target as Element).closest<HTMLElement>('[data-picker-verb]');
      if (pressed) verbs[pressed.dataset.pickerVerb as string]?.(pressed);
    },
    { signal },
  );
  picker.addEventListener(
    'input',
    ({ target }) => {
      if (target !== search()) return;
      loads.drop();
      clearTimeout(timer);
      timer = setTimeout(loadPage, typingPause);
    },
    { signal },
  );
  picker.addEventListener('kx-typing-restored', drawChips, { signal });
  signal.addEventListener('abort', () => clearTimeout(timer));

  let loadedFor = '';
  return {
    renew(): void {
      drawChips();
      const held = `${picker.dataset.type} ${picker.dataset.picked}`;
      if (held !== loadedFor) void loadPage();
      loadedFor = held;
    },
    restart(): void {
      pick([]);
      show(hint('Loading choices…'));
      void loadPage();
    },
  };
};

/** Serves the pickers under `root` until the signal ends. */
export const mountRemotePickers = (root: Element, picking: Picking) => {
  const bound = new WeakMap<Element, ReturnType<typeof bindPicker>>();
  const renew = (): void => {
    for (const picker of root.querySelectorAll<HTMLElement>('[data-remote-picker]')) {
      if (!bound.has(picker)) bound.set(picker, bindPicker(picker, picking));
      bound.get(picker)?.renew();
    }
  };
  renew();
  return {
    /** After the markup under `root` was drawn again in place. */
    renew,
    /** What a picker offers has changed: it drops what it had picked and asks again. */
    restart: (name: string): void => bound.get(root.querySelector(`[data-remote-picker="${name}"]`) ?? root)?.restart(),
  };
};
