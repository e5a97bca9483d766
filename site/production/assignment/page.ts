/** The page of one assignment, with its forms and buttons. */
import { path } from '../../kit/answers.ts';
import { fill, html, isEmpty } from '../../kit/markup.ts';
import { copyText, fieldToCopy } from '../../kit/page/copy.ts';
import { animateOnce, motionAllowed } from '../../kit/page/motion.ts';
import { deskHead, dotted } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { kindNames } from '../shared/task-words.ts';
import { workNav } from '../shared/work-nav.ts';
import { assignmentPath, dueDay } from '../shared/work-task.ts';
import { filePreview } from '../workspace/file-preview.ts';
import type { DrawPage, WorkContext, WorkForm, WorkPage } from '../workspace/work-page.ts';
import { assignment } from './assignment.ts';
import { sendDelivery } from './deliveries.ts';
import { mountFlyerComparison } from './proof-comparison.ts';

/** The show tool or phase in which the work is done, for members who run the show. A tool takes precedence. */
const linkedWork = async ({ event_id: show, rights, workTool, data }: WorkTask, context: WorkContext) => {
  // `inlineWork` is optional in the context. Without it, or when the tool draws nothing, no
  // wrapper is added. This path returns no `production`, so callers must cope with its absence.
  if (rights.manage && workTool) {
    const tool = await context.inlineWork?.(show, workTool);
    return { markup: tool && !isEmpty(tool) && html`<div data-linked-tool>${tool}</div>` };
  }
  // An empty object leaves both `markup` and `production` undefined, and the page is drawn without
  // linked work.
  if (!rights.manage || !data.guidePhase) return {};
  // The two loads don't depend on each other and run side by side. Nothing here catches an error,
  // so if either fails, drawing the whole page fails too.
  const [production, guide] = await Promise.all([
    context.api<ProductionView>(path`/workspace/shows/${show}`),
    context.guide(),
  ]);
  await guide.prepare();
  return { production, markup: guide.inlinePhase(production, data.guidePhase) };
};

/**
 * A form outside the panel, such as the comment form, gives null here and every later step is
 * skipped, so the focus stays where it was. The class is set after an action and taken off after a
 * delivery.
 */
const focusNextStep = (section: HTMLElement, form: HTMLFormElement): void => {
  const panel = form.closest('[data-next-task]') && section.querySelector('[data-next-task]');
  panel?.classList.toggle('kx-next-step-arrival', form.dataset.workForm === 'action');
  panel?.querySelector('h2')?.focus({ preventScroll: true });
};

/**
 * The keys are the form names given to `workForm`, so renaming one means changing the markup as
 * well.
 */
const formsOf = (task: WorkTask, { api }: WorkContext): Record<string, WorkForm> => {
  const address = path`/workspace/tasks/${task.id}`;
  // `Object.fromEntries` keeps only the last of several fields with one name. With "bill" and
  // "venue" ticked it would yield just "venue", so the ticks are read again with `getAll`. With no
  // ticks the key is left out. The revision comes last and therefore wins over a form field of
  // that name; it is the one the page was drawn from.
  const entered = (data: FormData) => ({
    ...Object.fromEntries(data),
    ...(data.has('proofChecks') && { proofChecks: data.getAll('proofChecks') }),
    revision: task.revision,
  });
  return {
    'task-edit': {
      send(_, data) {
        // The date field cannot show the time of a deadline, so the stored one is kept unless the day was changed.
        const due = data.get('due') === dueDay(task) ? task.data.due : data.get('due');
        // `due` follows the spread so that it replaces the plain day from the form.
        return api(address, 'PUT', { ...entered(data), due });
      },
    },
    comment: { send: (_, data) => api(`${address}/comment`, 'POST', entered(data)) },
    delivery: { send: (form, data) => sendDelivery(api, task, form, data), arrived: focusNextStep },
    action: {
      // Returns the verb instead of the server's answer, since `ending` chooses its message by it.
      async send(_, data) {
        await api(`${address}/action`, 'POST', entered(data));
        return data.get('action');
      },
      // Only "approve" is announced as an approval; "complete" and the rest just say that the
      // change was saved.
      ending: (action: string) =>
        action === 'approve'
          ? { message: 'Artwork approved.', success: true, approval: true }
          : { message: 'Saved.', success: true },
      // In a dialog, the panel fades out by itself.
      leaving: (form) =>
        form.closest('dialog') ??
        animateOnce(form.closest('[data-next-task]'), [{ opacity: 1 }, { opacity: 0.45 }], {
          duration: 130,
        })?.finished.catch(() => {}),
      arrived: focusNextStep,
    },
  };
};

const verbsOf = (task: WorkTask, { api, toast }: WorkContext): NonNullable<WorkPage['verbs']> => ({
  async 'copy-assignment'(button) {
    const link = `${location.origin}/community/${assignmentPath(task.id)}`;
    if (await copyText(link, () => fieldToCopy(button, 'Assignment link', link))) toast('Assignment link copied.');
    else button.remove();
  },
  async file(button, signal) {
    // The cast hides a possible null: a button with this verb must stand in a `.panel` that also
    // contains a preview slot.
    const slot = button.closest('.panel')?.querySelector('[data-work-file-preview]') as Element;
    fill(slot, await filePreview(api, button.dataset.id ?? '', signal));
    // Waits for the picture to be decoded, so that the scroll below works with its real height. A
    // picture that cannot be decoded is ignored and the slot is still scrolled into view.
    await slot
      .querySelector('img')
      ?.decode()
      .catch(() => {});
    slot.scrollIntoView({ block: 'nearest', behavior: motionAllowed() ? 'smooth' : 'instant' });
  },
});

export const assignmentPage: DrawPage<WorkTask> = async (task, context) => {
  const { api, state } = context;
  const { id, rights, data } = task;
  // The editing code is loaded only for members who may assign, alongside the linked work. For the
  // others `editing` is undefined, which is why each use of it below is optional.
  const [{ markup, production }, editing] = await Promise.all([
    linkedWork(task, context),
    rights.assign ? import('./edit-form.ts') : undefined,
  ]);
  return {
    attributes: html`data-work-event="${task.event_id}"`,
    body: [
      deskHead({ title: data.title, line: dotted(kindNames[task.kind], task.event.title) }),
      workNav(state.session),
      assignment(task, markup, editing?.editFold(task)),
    ],
    production,
    forms: formsOf(task, context),
    verbs: { ...verbsOf(task, context), 'assign-owner': (button) => editing?.chooseOwner(button) },
    mount(section, signal) {
      // The answer contains the new badge counts. A dialog marks its assignment itself.
      if (rights.own && !section.closest('dialog')) api(path`/workspace/tasks/${id}/seen`, 'POST', {}).catch(() => {});
      mountFlyerComparison(section, api, signal);
      // `production` is passed on if the linked phase has already loaded it; it is undefined for a
      // linked tool and for members who don't manage the show.
      void editing?.mountPeople(section, task, api, production);
    },
  };
};
