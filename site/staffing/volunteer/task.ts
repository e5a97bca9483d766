/** A volunteer task: polling, its forms, its drafts and its private files. */
import { apiError, path } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile, fileData } from '../../kit/forms/files.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import type { WorkspaceFile } from '../../records/desk-records.ts';
import type { TaskProof, VolunteerTask } from '../../records/volunteer-records.ts';
import { checkImageAdded } from '../shared/chosen-image.ts';
import { safeAddress, streetRouteBody } from './street-route.ts';
import { taskPage } from './task-page.ts';

/**
 * Messages for the actions that need a wording of their own. `draft` is not an action but a
 * `submission` sent with the draft button; actions not listed get the general sentence in `send`.
 */
const successes: Record<string, string> = {
  submission: 'Submitted privately · waiting for the lead to verify actual work.',
  draft: 'Private completion draft saved.',
  review: 'Review saved · contribution and payment remain separate.',
  cancel: 'Release requested · staffing alerted; your responsibility remains until approved.',
};

const addressOf = (id: string): string => path`/workspace/volunteer/shift/${id}`;

const proofBody = async (data: FormData): Promise<TaskProof> => {
  const photo = data.get('photo') as File;
  const refusal = 'Choose an approved image up to 4 MB.';
  // A file field left empty still yields a `File`, with size 0, so the size is tested as well as
  // the presence. The refusal comes before any reading.
  if (!photo?.size) throw apiError(refusal);
  const base64 = await fileData(photo, { megabytes: 4, refusal });
  return {
    name: photo.name,
    base64,
    permittedPhoto: data.has('permittedPhoto'),
    noBystanders: data.has('noBystanders'),
  };
};

/**
 * The order matters: later keys replace raw form values, so `confirm` goes out as a boolean and
 * not as the box's text. `Object.fromEntries` keeps just the last of several equal names, so
 * ticked stops and routes have to come from `streetRouteBody`. A task without a submission sends
 * revision 0.
 */
const bodyOf = (action: string, data: FormData, { submission, streetRoute }: VolunteerTask) => ({
  ...Object.fromEntries(data),
  submissionRevision: submission?.revision ?? 0,
  submit: !data.has('draft'),
  confirm: data.has('confirm'),
  ...(action.startsWith('street_') && streetRoute && streetRouteBody(action, data, streetRoute)),
});

/**
 * Holds the state of one open task in this closure. `page` has to run first, since it fills
 * `task`, which `mount` and the form actions then read; `mount` starts the live updates that
 * `stop` ends.
 */
export const createVolunteerTask = (shell: ScreenHelpers) => {
  const { api } = shell;
  const typing = rememberedTyping(shell, { asks: 'here' });
  let task: VolunteerTask;
  let live: LivePage<VolunteerTask> | undefined;
  /**
   * The message after the last action. It is shown on the page of the same task and member, until the next action,
   * another page, or a change by the lead.
   */
  let success: { on: string; words: string; status?: string } = { on: '', words: '' };
  // The member is part of the key, so a message does not carry over to another person who opens
  // the same task in this session.
  const pageKey = (id: string) => `${shell.userId()} ${id}`;

  const action = sending({
    onConflict: 'kept',
    async send(form, data, requestId) {
      const name = form.dataset.volAction as string;
      // Taken before the first wait. Reading a photo takes time and `page` may replace `task`
      // meanwhile; the request still goes to the task, and with the revision, that the form was
      // sent from.
      const { id, revision } = task;
      // Concerns the final submission. A draft may be saved without this check.
      if (name === 'submission' && !data.has('draft')) checkImageAdded(form);
      // The old message goes from the state and from the page before anything is sent, so a failed
      // action does not stand beside an earlier success.
      success = { on: '', words: '' };
      form.closest('[data-volunteer]')?.querySelector('[data-vol-success]')?.replaceChildren();
      const fields = name === 'proof' ? await proofBody(data) : bodyOf(name, data, task);
      // Disable all buttons during an action: it changes the revisions that the other forms would send.
      const buttons = [...document.querySelectorAll<HTMLButtonElement>('[data-vol-action] [type=submit]')];
      // `requestId` and `revision` come after the fields, so a form field of the same name cannot
      // replace them.
      await whileDisabled(buttons, () => api(`${addressOf(id)}/${name}`, 'POST', { ...fields, requestId, revision }));
      return {
        on: pageKey(id),
        words: successes[data.has('draft') ? 'draft' : name] ?? 'Saved. Your task has been updated.',
      };
    },
    beside: () => [
      task.id,
      task.revision,
      task.submission?.revision,
      task.streetRoute?.revision,
      task.streetRoute?.targets,
    ],
    async saved(said, form) {
      // The form has left the page while the request ran, so the result is told in a toast and no
      // message is kept for the task page.
      if (!form.isConnected) return shell.toast(said.words);
      // Set before the redraw, because `page` reads it while drawing.
      success = said;
      if (await drawAfterWrite(shell)) sayIfOutOfSight(shell, '[data-vol-success]');
    },
  });

  return {
    async page({ params: { shift }, fresh }: Visit<{ shift: string }>) {
      task = await fresh(api<VolunteerTask>(addressOf(shift)));
      // Task and submission status together, for example "confirmed submitted". When the lead's
      // review changes either, the text differs.
      const status = `${task.status} ${task.submission?.status}`;
      if (success.on !== pageKey(shift)) return taskPage(task, '');
      // The first draw after an action records the status that belongs to the message; `??=`
      // leaves it alone on later draws. If the next read gives a different status, the message is
      // dropped, so "waiting for the lead" does not outlast the lead's answer.
      success.status ??= status;
      return taskPage(task, success.status === status ? success.words : '');
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector('[data-vol-live]')?.closest<HTMLElement>('[data-volunteer]');
      // A message is forgotten once another task or member is on screen, or when the page drawn
      // has no live section, so returning later does not bring it back.
      if (!section || success.on !== pageKey(task.id)) success = { on: '', words: '' };
      if (!section) return;
      typing.follow(section);
      // Fixed for this mount, so the polling keeps to the task it was started for even if `task`
      // is replaced.
      const address = addressOf(task.id);
      live = livePage(section, {
        every: 1000,
        shown: task,
        load: () => api<VolunteerTask>(address),
        draw: () => shell.render({ again: 'read' }),
        news: 'drawn',
        // Neither a refusal nor an expired session removes the typed notes.
        ends: () => false,
        texts: {
          newer:
            'The lead updated this task. Your notes are retained. Review latest updates before submitting a changed version.',
          take: 'Review latest updates · keep notes',
          down: (message) => `Updates unavailable. Your notes stay here. ${message}`,
        },
      });
    },
    // Does nothing if no live section was ever mounted.
    stop: () => live?.stop(),

    /** Opens a proof or the route's artwork. */
    openFile: (pressed: HTMLElement) =>
      whileDisabled([pressed as HTMLButtonElement], async () => {
        // A proof button sets `volFile` and an artwork button `volArtwork`; both hold the API
        // address to read.
        const { volFile, volArtwork } = pressed.dataset;
        const file = await api<WorkspaceFile & { url?: string }>(volFile ?? volArtwork ?? '');
        // An answer without `url` is the file itself and is downloaded under its own name. One
        // with `url` points elsewhere, and that address must pass `safeAddress` before the browser
        // goes there.
        if (!file.url) return downloadFile({ ...file, filename: file.name }, document.createElement('a'));
        if (!safeAddress(file.url)) throw apiError('This artwork’s address cannot be opened.');
        location.assign(safeAddress(file.url));
      }),
    action,
  };
};

/**
 * Derived from the function, so the entry in `room.ts` follows when a method is added or changed.
 */
export type VolunteerTaskScreen = ReturnType<typeof createVolunteerTask>;
