/** Sends a desk form to its path, and opens the next page. */
import { decoded, path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { setDisabled } from '../../kit/forms/disabling.ts';
import { goOn, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { hasTyping, isChanged } from '../../kit/forms/typing.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { unfold } from '../../kit/page/folds.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { counted } from '../../kit/words.ts';
import type { AgencySaved } from '../../records/operations-records.ts';
import { renderAround } from '../shared/desk-hosts.ts';
import { flyerPhaseReturn } from '../shared/phase-return.ts';
import { showAdded } from './added-record.ts';
import { attachedFile, type Body, deskBody } from './desk-body.ts';

type Shell = Pick<ScreenHelpers, 'api' | 'toast' | 'render' | 'go'>;

interface Sent {
  route: string;
  body: Body;
  /** The address from which it was sent. */
  hash: string;
  answer: AgencySaved;
}

/** The show in the form's own path, as another page may have been drawn since. */
const showOf = (route: string): string => decoded(/^\/show\/([^/]+)\//.exec(route)?.[1] ?? '');

/** Finds the field that a refusal is about, by the beginning of the message. */
const fieldsByMessage = {
  'The expected end': 'out',
  'Add the published link': 'url',
  'Change something': 'date',
  'Enter a fixed amount or': 'percent',
  'Choose who receives': 'owner',
  'Record how the crew member': 'reason',
};

/** Finds a backup who is named twice, or who has the shift already. */
const repeatedBackup = (form: HTMLFormElement): string | undefined => {
  const data = new FormData(form);
  const pickers = ['owner', 'backup', 'backup2', 'backup3'];
  const people = pickers.map((name) => data.get(name));
  return pickers.find((_, at) => people[at] && people.indexOf(people[at]) < at);
};

const fieldOf = (message: string, form: HTMLFormElement): string | undefined =>
  /\bbackup\b/.test(message)
    ? repeatedBackup(form)
    : Object.entries(fieldsByMessage).find(([beginning]) => message.startsWith(beginning))?.[1];

/** The form of an expense has a field for each payment type, but only the amount of the chosen type is stored. */
const checkOneAmount = ({ elements }: HTMLFormElement): void => {
  const amounts = ['amount', 'percent'].map((name) => elements.namedItem(name) as HTMLInputElement);
  if (amounts.every((field) => field.value && isChanged(field)))
    throw new Error('Enter a fixed amount or a share percentage, not both.');
};

const unseenMessage = 'Preview the exact show change before sending it for review.';

const bodyOf = async (form: HTMLFormElement, route: string, data: FormData, requestId: string): Promise<Body> => {
  if ('lineupBatch' in form.dataset) {
    const { lineupBatchInput } = await import('../../booking/shared/lineup-selection.ts');
    return { ...(await lineupBatchInput(form)), operationId: requestId };
  }
  const body = deskBody(route, data);
  if (body.reviewRevision === '') throw new Error(unseenMessage);
  if (route.endsWith('/cost')) checkOneAmount(form);
  // Applying locks the debrief and removes its form, so unsaved edits would be lost.
  if (body.apply && [...(form.parentElement?.querySelectorAll('form') ?? [])].some(hasTyping))
    throw new Error('Save the results first: your latest edits are not in them yet.');
  // With this id, a retry after a lost answer does not create the record twice.
  return { ...body, ...(!body.id && { operationId: requestId }), ...(await attachedFile(data)) };
};

const hasConfirmation = (body: Body): boolean =>
  'fileName' in body || (Array.isArray(body.items) && body.items.some((item) => item.base64));

/** For forms after which work continues on another page: the message, and that page's address. */
const onward = ({ route, body, hash, answer }: Sent): [message: string, hash: string] | undefined => {
  const show = showOf(route);
  const phase = flyerPhaseReturn(show, hash);
  if (route.endsWith('/upload-flyer'))
    return ['Flyer uploaded for review.', phase || path`#/assignment/${answer.taskId ?? ''}`];
  if (route.endsWith('/shift') && body.openToCrew === 'on' && !body.id)
    return ['Open role posted.', path`#/operations/${show}/crew`];
  if (route.endsWith('/commission') && pathOf(hash).endsWith('/new-flyer'))
    return ['Flyer commission sent.', phase || path`#/operations/${show}/flyers`];
  return undefined;
};

const savedMessage = ({ body, answer }: Sent, form: HTMLFormElement): string => {
  if (answer.added) return `${counted(answer.added, 'artist')} added to ${answer.event}.`;
  const title = form.closest<HTMLElement>('[data-agency-show]')?.dataset.agencyShow;
  return body.base64 ? 'File attached.' : title ? `Saved to ${title}.` : 'Saved.';
};

/** The records beside a form in its panel. */
const recordsBeside = (form: HTMLFormElement): HTMLElement[] => [
  ...(presentForm(form).closest('.panel')?.querySelectorAll<HTMLElement>('.agency-record[data-id]') ?? []),
];

const revisionOn = (form: HTMLFormElement): string =>
  [...form.querySelectorAll<HTMLInputElement>('[type=hidden][name$="evision"]:not([name=reviewRevision])')]
    .map(({ value }) => value)
    .join();

export const deskPost = (shell: Shell): Sending<unknown> => {
  const around = (form: Element) => ({ toast: shell.toast, render: renderAround(form) ?? shell.render });
  return sending({
    fieldOf,
    listedIn() {
      const [, list] = /^(#\/operations\/[^/]+\/(?:crew|flyers))\/new-/.exec(location.hash) ?? [];
      return list ? [list.endsWith('crew') ? 'Crew coverage' : 'the Flyer Desk', list] : undefined;
    },
    failed(message, form) {
      if (message === unseenMessage) form.querySelector<HTMLElement>('[data-change-preview]')?.focus();
    },
    async send(form, data, requestId): Promise<Sent> {
      const route = form.dataset.agencyForm ?? '';
      const hash = location.hash;
      const body = await bodyOf(form, route, data, requestId);
      const address = route.endsWith('/upload-flyer')
        ? path`/workspace/shows/${showOf(route)}/upload-flyer`
        : `/workspace/agency${route}`;
      const headers = hasConfirmation(body) ? { 'X-KX-Confirmation': '1' } : {};
      return { route, body, hash, answer: await shell.api<AgencySaved>(address, 'POST', body, headers) };
    },

    async saved(sent, form) {
      const [message, next] = onward(sent) ?? [savedMessage(sent, form)];
      const isHere = location.hash === sent.hash;
      if (next || !isHere) {
        shell.toast(message, { success: true });
        return next && isHere && goOn(form, next, shell.go);
      }
      const isAdded = !sent.body.id && form.closest('.head-form');
      const before = recordsBeside(form).map(({ dataset }) => dataset.id);
      if (!(await drawAfterWrite(around(form)))) {
        // The form still has the saved values, and another press would create the record twice.
        const isNew = showOf(sent.route) && !sent.body.id && !form.closest('[data-show-day]');
        const submit = isNew && form.querySelector<HTMLButtonElement>('.agency-submit > button');
        return submit && setDisabled(submit, true);
      }
      shell.toast(message, { success: true, approval: sent.body.action === 'approve' });
      if (isAdded) showAdded(sent.answer.id);
      // After artists were added, the first of them is opened.
      if (sent.answer.added)
        recordsBeside(form)
          .find(({ dataset }) => !before.includes(dataset.id))
          ?.querySelector('summary')
          ?.focus();
      const line = sent.route.endsWith('/cost') ? sent.answer.id : sent.body.base64 && sent.body.id;
      const marker = line && document.querySelector(`[data-finance-record="${CSS.escape(String(line))}"]`);
      if (!(marker instanceof Element)) return undefined;
      unfold(marker);
      // The new line is open above its form, which has moved out of sight.
      if (!sent.body.id) marker.closest('details')?.querySelector('summary')?.focus();
    },

    /** A conflict is not always about a newer record: a band may exist already, or a person may be busy. */
    async onConflict(form) {
      const before = revisionOn(form);
      // The newest record may have no form for this person, or no row for a band that a colleague has added.
      await drawBeside(document.forms, () => drawLatest(around(form)));
      unfold(presentForm(form));
      if (revisionOn(presentForm(form)) === before) throw new Error('This record is as it was.');
    },
  });
};
