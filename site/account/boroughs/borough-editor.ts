/** The borough in the page editor. It loads when the member scrolls near it, and is saved separately from the rest. */
import { type Api, messageOf, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { conflictMessage } from '../../kit/forms/form-sender.ts';
import { formSaved, type KeptTyping, keepTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import type { BoroughPreference } from '../../records/borough-records.ts';
import { bindChoice, changeIn, choiceIn, markChoice, preferenceFields } from './borough-form.ts';
import { loadingBoroughs } from './borough-panel.ts';

const address = '/borough-preference?context=profile';

interface BoroughEditorOptions {
  api: Api;
  saved(preference: BoroughPreference): void;
}

const told = ({ borough, showOnProfile }: BoroughPreference): string => {
  if (!borough) return 'Borough removed.';
  return showOnProfile ? 'Borough shown on your profile.' : 'Borough hidden from your profile.';
};

/**
 * Holds the state of one editor. `mount` binds the panel, nearness to the screen starts `load`,
 * and `save` sends a changed choice through `write`. `stop` keeps unsaved typing, which the next
 * `load` puts back.
 */
export const createBoroughEditor = ({ api, saved }: BoroughEditorOptions) => {
  /** The record as it was last read from the server. */
  let record: BoroughPreference | undefined;
  let near: IntersectionObserver | undefined;
  let typed: KeptTyping | undefined;
  let saving: Promise<void> | undefined;

  // The fields belong to this form through their `form` attribute, because the panel lies inside
  // the page editor's form and HTML forms cannot be nested.
  const owner = () => document.getElementById('profile-borough-form') as HTMLFormElement | null;

  const say = (panel: Element, status: string, error = ''): void => {
    (panel.querySelector('[data-borough-status]') as Element).textContent = status;
    (panel.querySelector('.form-error') as Element).textContent = error;
  };

  /** The option to show the borough on the profile is only offered when a borough is chosen. */
  const followBorough = (panel: Element): void => {
    const { borough, shown } = choiceIn(panel);
    shown.disabled = !borough.value;
    if (!borough.value) shown.checked = false;
  };

  const load = async (panel: HTMLElement): Promise<void> => {
    const place = panel.querySelector('[data-borough-fields]') as HTMLElement;
    fill(place, loadingBoroughs);
    try {
      record = await api<BoroughPreference>(address);
    } catch {
      const again = html`<div class="actions"><button type="button" class="pill" data-borough-load>Try again</button></div>`;
      return fill(place, html`<p role="alert">The borough map couldn’t load.</p>${again}`);
    }
    const form = owner();
    // The member may have left the editor, or it may have been drawn again, while the request was
    // under way.
    if (!form || !panel.isConnected) return;
    fill(place, preferenceFields(record, 'editor'));
    // Kept typing can only go back once the fields exist. The checkbox and the map are adjusted
    // afterwards, so that they follow the restored choice and not the record.
    typed?.restore(form);
    typed = undefined;
    followBorough(panel);
    markChoice(panel);
  };

  const write = async (panel: HTMLElement, { revision }: BoroughPreference): Promise<void> => {
    const { borough, shown } = choiceIn(panel);
    const button = panel.querySelector('.actions button') as HTMLButtonElement;
    const change = changeIn(panel, revision);
    say(panel, 'Saving…');
    try {
      record = await whileDisabled([shown, borough, button], () => api<BoroughPreference>(address, 'PUT', change));
    } catch (failure) {
      // On a conflict the newest record is fetched, so that the next attempt carries its revision.
      // The member's choice stays in the fields. If this read fails too, only the first error is
      // shown.
      const newest = statusOf(failure) === 409 && (await api<BoroughPreference>(address).catch(() => undefined));
      if (newest) record = newest;
      const message = newest ? `${messageOf(failure)} ${conflictMessage}` : messageOf(failure);
      say(panel, '', message);
      // Thrown again so that a caller of `save` learns of the failure, although the panel already
      // shows it.
      throw new Error(message);
    } finally {
      // The checkbox was among the controls disabled for the request. Whatever the outcome, it
      // must stay disabled when no borough is chosen.
      shown.disabled = !borough.value;
    }
    shown.checked = record.showOnProfile;
    const form = owner();
    if (form) formSaved(form);
    say(panel, told(record));
    saved(record);
  };

  /** Saves the choice if it was changed. A second call during a save waits for the same save. */
  const save = (): Promise<void> | undefined => {
    if (saving) return saving;
    const panel = document.querySelector<HTMLElement>('[data-profile-borough]');
    const form = owner();
    // Until the fields and the record have loaded there is nothing to compare or send.
    if (!panel?.querySelector('select') || !form || !record) return undefined;
    const { borough, shown } = choiceIn(panel);
    say(panel, '');
    // A choice that was changed and then changed back equals the record, so no request is made.
    if (borough.value === record.borough && shown.checked === record.showOnProfile) {
      formSaved(form);
      return undefined;
    }
    // Cleared after a failure as well, since otherwise every later call would get the same failed
    // save.
    saving = write(panel, record).finally(() => {
      saving = undefined;
    });
    return saving;
  };

  /** Errors are shown in the panel. */
  const attempt = () => void save()?.catch(() => {});

  const bind = (panel: HTMLElement): void => {
    bindChoice(panel);
    panel.addEventListener('change', ({ target }) => {
      const { borough, shown } = choiceIn(panel);
      // The checkbox saves at once. A new borough does not: it only updates the checkbox and
      // clears the old message, and waits for the button, so that the member can still decide
      // whether to show it.
      if (target === shown) attempt();
      if (target !== borough) return;
      followBorough(panel);
      say(panel, '');
    });
    panel.addEventListener('click', ({ target }) => {
      if ((target as Element).closest('[data-borough-load]')) void load(panel);
    });
    near = new IntersectionObserver(
      ([seen]) => {
        if (!seen?.isIntersecting) return;
        // Watching ends at the first sight of the panel, so scrolling back and forth does not load
        // it again over the member's choice.
        near?.disconnect();
        void load(panel);
      },
      { rootMargin: '240px 0px' },
    );
    near.observe(panel);
  };

  return {
    save,
    mount(root: HTMLElement): void {
      // Looks the panel up each time, because redrawing the fields replaces the element and the
      // new one needs its own listeners.
      const find = () => root.querySelector<HTMLElement>('[data-profile-borough]');
      const panel = find();
      if (!panel) return;
      bind(panel);
      // After a conflict, the page editor draws its fields again, including this panel.
      panel.closest('form')?.addEventListener('kx-fields-drawn', () => bind(find() as HTMLElement));
      owner()?.addEventListener('submit', (event) => {
        // The choice is sent by `attempt`, so the browser must not submit the form and reload the
        // page.
        event.preventDefault();
        event.stopPropagation();
        attempt();
      });
    },
    stop(): void {
      near?.disconnect();
      const form = owner();
      // Without the form there is nothing to keep, and typing kept earlier is dropped.
      typed = form ? keepTyping(form) : undefined;
    },
  };
};
