/** The choice of a show's calendar priority, which saves as soon as it is made. */
import { priorityOptions } from '../../crew/shared/workspace-calendar.ts';
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { recordedValue, recordValue, setValue } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { writing } from '../../kit/sync/writes.ts';
import type { SavedPriority } from '../../records/calendar-records.ts';
import type { ProductionView } from '../../records/production-records.ts';

export const prioritySelect = (label: Value, showId: string, revision = 0, override = ''): Markup =>
  html`<label>${label}<select data-work-priority="${showId}" data-revision="${revision}">${priorityOptions(override)}</select></label>`;

type Shell = Pick<ScreenHelpers, 'api' | 'toast' | 'render'>;

interface PriorityChange {
  /** The page's own revision, if it can be newer than the select's. */
  revision?: number;
  /** Updates the page. Returns `false` if that failed and an error is already shown. */
  saved(answer: SavedPriority): unknown;
}

/**
 * After a refusal the old choice returns. After a conflict the page is redrawn from the newest record, so a retry can
 * succeed.
 */
export const changePriority = async (
  select: HTMLSelectElement,
  { api, toast, render }: Shell,
  { revision = Number(select.dataset.revision), saved }: PriorityChange,
): Promise<void> => {
  if (select.disabled) return;
  const id = select.dataset.workPriority ?? '';
  const settle = (answer?: SavedPriority) => {
    for (const one of document.querySelectorAll<HTMLSelectElement>(`[data-work-priority="${CSS.escape(id)}"]`)) {
      if (answer) {
        one.dataset.revision = String(answer.revision);
        recordValue(one, JSON.stringify([answer.priorityOverride]));
      }
      setValue(one, recordedValue(one));
      forgetTyping(one.parentElement as Element);
    }
  };
  const sent = { priority: select.value, revision };
  let answer: SavedPriority;
  try {
    answer = await whileDisabled([select], () =>
      writing(() => api<SavedPriority>(path`/workspace/shows/${id}/priority`, 'PUT', sent)),
    );
  } catch (failure) {
    settle();
    if (statusOf(failure) === 409) await render({ again: 'saved' }).catch(() => {});
    return toast(messageOf(failure));
  }
  settle(answer);
  try {
    if ((await saved(answer)) !== false) toast('Priority saved.');
  } catch {
    toast(unrefreshedMessage);
  }
};

/** Binds the priority choices of one production below `root`. */
export const mountPriority = (
  root: HTMLElement,
  { project }: ProductionView,
  shell: Shell,
  signal: AbortSignal,
): void => {
  const choose = ({ target }: Event): void => {
    if (!(target instanceof HTMLSelectElement && target.matches('[data-work-priority]'))) return;
    void changePriority(target, shell, {
      revision: project.revision,
      saved({ revision, ...priority }) {
        Object.assign(project.data, priority);
        project.revision = Math.max(project.revision, revision);
      },
    });
  };
  root.addEventListener('change', choose, { signal });
};
