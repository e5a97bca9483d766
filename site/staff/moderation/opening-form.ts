/** The form that opens a review, with its search for the target. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { area, input, select } from '../../kit/forms/form-controls.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { actions, button, emptyLine, formGrid, note, panel, statusLine, wide } from '../../kit/parts.ts';
import type { ModerationTargets, TargetType, UnmanagedReport } from '../../records/moderation-records.ts';
import { deskForm } from './moderation-words.ts';

/** The start values of the form. */
interface Opening {
  /**
   * Empty when a review is opened without a report.
   */
  sourceId: string;
  /**
   * Undefined when no type could be derived; `openingForm` then starts with `post`.
   */
  type?: TargetType | undefined;
  targetId?: string;
}

/**
 * The query name stands on the left and the target type on the right. If an address carries
 * several of them, the first in this order wins.
 */
const hints = { media: 'media', post: 'post', member: 'account' } as const;

/** Reads the target that another page has put into the address. */
export const hintOf = (query: URLSearchParams): Opening => {
  // `?member=m1&source=c1` gives the type `account` and the target `m1`. A name with an empty
  // value counts as absent, and with no match the type is undefined and the target empty.
  const [name, type] = Object.entries(hints).find(([name]) => query.get(name)) ?? [];
  return { sourceId: query.get('source') ?? '', type, targetId: query.get(name ?? '') ?? '' };
};

const reportedTypes: Partial<Record<string, TargetType>> = { post: 'post', photo: 'media', profile: 'account' };

/** Reports can be about more kinds of things than are moderated here. For those, the target must be chosen. */
export const openingOf = ({ id, report }: UnmanagedReport): Opening => {
  // A report on photo `x1` becomes `media` with target `x1`. For an artist there is no type, and
  // its id is dropped because it would be wrong under the default type.
  const type = reportedTypes[report.targetType];
  return { sourceId: id, type, targetId: type ? report.targetId : '' };
};

const types = [
  ['post', 'Post'],
  ['media', 'Uploaded image'],
  ['account', 'Account'],
] as const;

const unchosen = 'Choose one target.';

/**
 * The search field starts with the target id, so the first search looks for the linked item and
 * staff can verify it. What counts as the target is the hidden `targetId`, not the text in the
 * search field.
 */
export const openingForm = ({ sourceId, type = 'post', targetId = '' }: Opening): Markup => {
  // Hidden until an answer tells whether there is a page in that direction.
  const turn = (verb: string, label: string) =>
    button(label, { small: true, attributes: html`data-md="${verb}" hidden` });
  const targets = html`<div class="md-targets" role="group" aria-label="Matching targets" data-md-targets>${emptyLine('Loading targets…')}</div>
    ${actions([turn('target-prev', 'Previous targets'), turn('target-next', 'More targets')])}
    <input type="hidden" name="targetId" value="${targetId}">
    ${statusLine(targetId ? 'Linked target selected. Verify the matching item below.' : unchosen, { attributes: html`data-md-picked` })}`;
  const source = input('sourceId', 'Source report ID / optional', sourceId);
  const search = input('targetQuery', 'Search target name or text', targetId, 'search', html`autocomplete="off"`);
  const fields = formGrid([
    source,
    select('type', 'Target type', types, type),
    wide([search, targets]),
    area('reason', 'Why does this need review?', '', html`required rows="2"`),
  ]);
  return panel('Open a private review', deskForm('create', fields, 'Open review / no action'), {
    line: 'Opening a case changes nothing about the account or content. Select the target, then review evidence before choosing an action.',
  });
};

/** Starts the search, now and after every change while the form is on the page. */
export const bindTargetSearch = (form: HTMLFormElement, api: Api): void => {
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const part = (hook: string) => form.querySelector(hook) as HTMLElement;
  const list = part('[data-md-targets]');
  const searched = field('targetQuery');
  // Marks older searches as stale, so that answers arriving out of order cannot replace a newer
  // list.
  const searches = loadGuard();
  // The page last drawn. It moves only after a successful answer, so a failed page turn does not
  // shift it.
  let page = 1;
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Keeps the hidden id, the status line and the pressed buttons in step. An empty id clears the
  // choice and leaves the search field waiting for one.
  const choose = (id: string, words: string): void => {
    if (id) choiceMade(searched);
    field('targetId').value = id;
    part('[data-md-picked]').textContent = words;
    for (const target of list.querySelectorAll<HTMLElement>('[data-md-target]'))
      target.ariaPressed = String(target.dataset.mdTarget === id);
  };

  // Reads the hidden field on each redraw, so a chosen target is still pressed when its page of
  // results comes back.
  const targetButton = ({ id, label }: ModerationTargets['items'][number]) =>
    button(label, {
      pressed: id === field('targetId').value,
      attributes: html`data-md-target="${id}" data-label="${label}"`,
    });

  const search = async (wanted = 1): Promise<void> => {
    clearTimeout(timer);
    const isNewest = searches.begin();
    const query = path`type=${field('type').value}&q=${searched.value}&page=${wanted}`;
    try {
      const { items, more } = await api<ModerationTargets>(`/admin/moderation-cases/targets?${query}`);
      if (!isNewest()) return;
      page = wanted;
      // Must be read before the list is refilled and the paging buttons are hidden, as either can
      // take the focus away. The search field has no `data-md`, so a user who is typing there is
      // not interrupted.
      const hadFocus = document.activeElement?.matches('[data-md]');
      fill(
        list,
        items.length ? html`${items.map(targetButton)}` : emptyLine('No targets match. Try a different name or type.'),
      );
      part('[data-md=target-prev]').hidden = page === 1;
      part('[data-md=target-next]').hidden = !more;
      if (hadFocus) list.querySelector('button')?.focus();
    } catch (failure) {
      const retry = button('Retry targets', { attributes: html`data-md="targets-retry"` });
      // A failure of an outdated search is dropped like its answer would be. Retrying starts again
      // at page 1.
      if (isNewest()) fill(list, note('error', messageOf(failure), { actions: retry }));
    }
  };

  form.addEventListener('input', ({ target }) => {
    if (target === field('type')) {
      // The choice is cleared before searching because the new buttons take their pressed state
      // from it.
      choose('', unchosen);
      void search();
    } else if (target === searched) {
      // The hidden id keeps its old value while the user types. It is the awaited choice that
      // holds the form back until a target is picked.
      awaitChoice(searched);
      // Without this, an answer for the earlier text could still be drawn during the 200 ms before
      // the next search.
      searches.drop();
      clearTimeout(timer);
      // A redraw may have removed the form in the meantime, and then no search is sent.
      timer = setTimeout(() => form.isConnected && search(), 200);
    }
  });
  // Enter in the search field searches, and must not open a review of the earlier choice.
  searched.addEventListener('keydown', (event) => {
    // While text is being composed with an input method, Enter confirms that text and is left
    // alone.
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    void search();
  });
  // One listener on the form also serves the target and retry buttons, which are replaced with
  // every refill.
  form.addEventListener('click', ({ target }) => {
    const { md = '', mdTarget, label } = (target as Element).closest('button')?.dataset ?? {};
    // Other buttons give undefined and do nothing. On page 1, going back would give 0, which is
    // falsy and so starts no search either.
    const wanted = { 'target-prev': page - 1, 'target-next': page + 1, 'targets-retry': 1 }[md];
    if (mdTarget) choose(mdTarget, `Selected: ${label}`);
    else if (wanted) void search(wanted);
  });
  // If a redraw has restored another type, the linked target no longer fits, so clear it.
  if (!form.querySelector('option:checked[selected]')) choose('', unchosen);
  void search();
};
