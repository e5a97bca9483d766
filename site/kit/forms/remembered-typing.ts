/**
 * Drafts: typing that is kept across pages, by member, page and form, until the site is reloaded. A redraw keeps typing
 * anyway; this is for text that must survive a visit to another page, so its forms are not `guarded`.
 *
 * Only changed fields are kept, and never hidden fields, files or confirming checkboxes (`data-consent`, or a name that
 * begins with confirm, accept or agree). Each form needs a `data-key`, and the checkboxes of a list need a common name
 * with their record's id as the value. Otherwise the typing cannot be restored.
 */
import { built, html } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import { pathOf, queryOf } from '../return-links.ts';
import type { ScreenHelpers } from '../room.ts';
import type { WriteRefused } from '../sync/writes.ts';
import { controlsByKey, errorLine, type FormValues, formsByKey, valuesIn } from './form-values.ts';
import { isChanged, putBack, type TypedFields, typedIn } from './typing.ts';

export interface Remembering {
  /**
   * When closing the site asks about drafts: `anywhere`, only `here` (on a page passed to `follow`), or `never`.
   */
  asks?: 'anywhere' | 'here' | 'never';
  /** The label of a button below a form after a conflict. It redraws the newest record, and keeps the typing. */
  review?: string;
}

/** Includes the show of the query, so that a form for a new record gets no text that was written for another show. */
const placeOf = (hash: string): string => pathOf(hash) + (queryOf(hash).get('show') ?? '');

export const rememberedTyping = (
  { userId }: Pick<ScreenHelpers, 'userId'>,
  { asks = 'anywhere', review }: Remembering = {},
) => {
  const pages = new Map<string, Map<string, TypedFields>>();
  let member = userId();
  let followed: HTMLElement | undefined;

  /** Drafts belong to one member: the next one starts without any. */
  const ofMember = () => {
    if (member !== userId()) pages.clear();
    member = userId();
    return pages;
  };
  const holds = (page?: string): boolean =>
    [...ofMember()].some(([name, forms]) => (page ?? name) === name && [...forms.values()].some(({ size }) => size));

  addEventListener('beforeunload', (event) => {
    if ((asks === 'anywhere' || (asks === 'here' && followed?.isConnected)) && holds()) event.preventDefault();
  });

  return {
    /** Whether there are drafts of a page, or of any page. */
    holds,
    forget: (page?: string): void => {
      for (const [name, forms] of pages) if ((page ?? name) === name) forms.clear();
    },
    /**
     * Restores typing in the forms of a newly drawn `root`, and records what is typed there from now on. Call it in
     * `mount`, once the fields are bound. A list that depends on an earlier field is rebuilt on that field's
     * `kx-typing-restored`.
     */
    follow(root: HTMLElement, page = placeOf(location.hash)): void {
      const forms = ofMember().get(page) ?? new Map<string, TypedFields>();
      pages.set(page, forms);
      followed = root;

      const restore = (): void => {
        for (const [name, form] of formsByKey(root)) {
          const controls = controlsByKey(form);
          // A redraw may have restored some of it already.
          const lacking = [...(forms.get(name) ?? [])].filter(([key]) => !isChanged(controls.get(key) ?? form));
          putBack(form, new Map(lacking));
          // Open the folds around unsaved typing.
          for (const [key] of lacking) {
            const control = controls.get(key);
            if (control && isChanged(control)) unfold(control);
          }
          if (forms.has(name)) note(name, form);
        }
      };
      /** Typing for a field that is missing in this drawing is kept for a later one. */
      const note = (name: string, form: HTMLFormElement): void => {
        const controls = controlsByKey(form);
        const absent = [...(forms.get(name) ?? [])].filter(([key]) => !controls.has(key));
        const typed = [...typedIn(form)].filter(([, { value, recorded }]) => value !== recorded);
        forms.set(name, new Map([...typed, ...absent]));
      };
      const onForm = (type: string, run: (name: string, form: HTMLFormElement, event: Event) => void): void =>
        root.addEventListener(type, (event) => {
          const around = (event.target as Element).closest('form:not([role=search], .filter-bar)');
          for (const [name, form] of around ? formsByKey(root) : []) if (form === around) run(name, form, event);
        });

      onForm('input', note);
      onForm('change', note);
      // Leaving a time field completes it: "7:30" becomes "7:30 PM".
      onForm('focusout', note);
      onForm('reset', (name) => forms.delete(name));
      // Also runs if the page was left while the form was being sent.
      onForm('kx-form-saved', (name, form, event) => {
        const values = (event as CustomEvent<FormValues | null>).detail ?? valuesIn(form);
        const since = [...(forms.get(name) ?? [])].flatMap(([key, { value, recorded: before }]) => {
          const recorded = values.get(key) ?? value;
          return recorded === value ? [] : [[key, { value, recorded, before }] as const];
        });
        forms.set(name, new Map(since));
      });
      onForm('submit', (_, form) => form.querySelector('[data-review-latest]')?.remove());
      // Loading the newest record settles the conflict and removes the button, so the focus moves to the last edited
      // field.
      onForm('click', (_, form, { target }) => {
        const offer = (target as Element).closest<HTMLElement>('[data-review-latest]');
        if (!offer) return;
        // If the conflict was about something else, the unchanged record does not settle it.
        if (offer.dataset.reviewLatest !== 'same') errorLine(form).textContent = '';
        const typed = [...controlsByKey(form).values()].find(isChanged);
        typed?.focus();
      });
      onForm('kx-write-refused', async (_, form, event) => {
        const refusal = event as WriteRefused;
        if (!review || refusal.detail !== 409) return;
        if (!form.querySelector('[data-review-latest]')) {
          const button = html`<button type="button" class="pill" data-action="page-retry">${review}</button>`;
          errorLine(form).after(built(html`<p data-review-latest>${button}</p>`));
        }
        // Wait, so that a live page around the form handles the refusal after this.
        await undefined;
        if ((await refusal.isOutdated) === false)
          form.querySelector('[data-review-latest]')?.setAttribute('data-review-latest', 'same');
      });
      root.addEventListener('kx-typing-dropped', () => forms.clear());
      root.addEventListener('kx-typing-unplaced', ({ detail }) => {
        for (const name of detail) forms.delete(name);
      });
      root.addEventListener('kx-redrawn', restore);
      restore();
    },
  };
};
