/**
 * Drafts: typing that is remembered across pages, by member, page and form, for as long as the site is open. A redraw
 * keeps typing by itself; this is for what must survive a visit to another page, so its forms are not `guarded`.
 *
 * As in a redraw, only what was changed is kept, and never a hidden field, a file or a confirming tick (`data-consent`,
 * or a name that begins with confirm, accept or agree). Give each form a `data-key`, and the boxes of a list one name
 * with their record's id as the value, or what was typed finds no way back.
 */
import { built, html } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import { pathOf } from '../return-links.ts';
import type { ScreenHelpers } from '../room.ts';
import type { WriteRefused } from '../sync/writes.ts';
import { controlsByKey, errorLine, type FormValues, formsByKey, valuesIn } from './form-values.ts';
import { isChanged, putBack, type TypedFields, typedIn } from './typing.ts';

export interface Remembering {
  /** When closing the site asks about what is remembered: `anywhere` on it, or only `here`, on a page that is followed. */
  asks?: 'anywhere' | 'here' | 'never';
  /** The words of a button under a form that met a conflict; it draws the newest record, with the typing. */
  review?: string;
}

export const rememberedTyping = (
  { userId }: Pick<ScreenHelpers, 'userId'>,
  { asks = 'anywhere', review }: Remembering = {},
) => {
  const pages = new Map<string, Map<string, TypedFields>>();
  let member = userId();
  let followed: HTMLElement | undefined;

  /** Nothing of one member is there for the next. */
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
    /** Whether anything is remembered of a page, or of any. */
    holds,
    forget: (page?: string): void => {
      for (const [name, forms] of pages) if ((page ?? name) === name) forms.clear();
    },
    /**
     * Gives the forms under a newly drawn `root` their typing back, and remembers what is typed there from now on. Call
     * it in `mount`, once the fields have their behaviour. A list that depends on an earlier field is rebuilt on that
     * field's `kx-typing-restored`.
     */
    follow(root: HTMLElement, page = pathOf(location.hash)): void {
      const forms = ofMember().get(page) ?? new Map<string, TypedFields>();
      pages.set(page, forms);
      followed = root;

      const restore = (): void => {
        for (const [name, form] of formsByKey(root)) {
          const controls = controlsByKey(form);
          // A redraw has brought some of it over already.
          const lacking = [...(forms.get(name) ?? [])].filter(([key]) => !isChanged(controls.get(key) ?? form));
          putBack(form, new Map(lacking));
          // What waits to be saved is in sight.
          for (const [key] of lacking) {
            const control = controls.get(key);
            if (control && isChanged(control)) unfold(control);
          }
          if (forms.has(name)) note(name, form);
        }
      };
      /** What was typed into a field that this drawing lacks waits for it. */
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
      // A time is written out when its field is left: "7:30" becomes "7:30 PM".
      onForm('focusout', note);
      onForm('reset', (name) => forms.delete(name));
      // Heard also when the page was left while the form was on its way.
      onForm('kx-form-saved', (name, form, event) => {
        const values = (event as CustomEvent<FormValues | null>).detail ?? valuesIn(form);
        const since = [...(forms.get(name) ?? [])].flatMap(([key, { value, recorded: before }]) => {
          const recorded = values.get(key) ?? value;
          return recorded === value ? [] : [[key, { value, recorded, before }] as const];
        });
        forms.set(name, new Map(since));
      });
      onForm('submit', (_, form) => form.querySelector('[data-review-latest]')?.remove());
      // The newest record answers the conflict, and takes the button with it: people go on where they typed.
      onForm('click', (_, form, { target }) => {
        const offer = (target as Element).closest<HTMLElement>('[data-review-latest]');
        if (!offer) return;
        // A conflict about something else is not answered by the record as it was.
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
        // A live page around it hears of the refusal only after this.
        await undefined;
        if ((await refusal.isOutdated) === false)
          form.querySelector('[data-review-latest]')?.setAttribute('data-review-latest', 'same');
      });
      root.addEventListener('kx-typing-dropped', () => forms.clear());
      root.addEventListener('kx-typing-unplaced', (event) => {
        for (const name of (event as CustomEvent<string[]>).detail) forms.delete(name);
      });
      root.addEventListener('kx-redrawn', restore);
      restore();
    },
  };
};
