/** The buttons of the guide: another phase, the show-day sheet, the handoff brief. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { copyText } from '../../kit/page/copy.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { showWorkspaceReturn, withReturn } from '../../kit/return-links.ts';
import type { GuidedView, GuidePhase } from '../../records/production-records.ts';
import { primaryBands } from './fields.ts';
import { proposalOf } from './guide-parts.ts';

/**
 * What actOnGuide hands on to each verb. The view is the page's own record, which live updates
 * change in place.
 */
interface GuideActionOptions {
  root: HTMLElement;
  api: Api;
  view: GuidedView;
  /** The phase that is shown. */
  phase: GuidePhase | undefined;
  toast(message: string): void;
}

/**
 * Unknown facts become bracketed placeholders. A missing title or intro leaves an empty line,
 * since join turns undefined into an empty string. The heading and flyer direction are added for
 * the assets phase alone.
 */
const handoffBrief = ({ guide, event, project }: GuidedView, phase: GuidePhase | undefined): string => {
  const { name, date, flyerConcept } = proposalOf(guide);
  const heading = `Required heading: Morvane Nightfold Presents: a ${project.data.lead?.name || '[promoter name]'} show`;
  return [
    name || event.title,
    // If another date was granted, the draft's first preferred date is not its date.
    (guide.dateApproval.status === 'approved' && guide.dateApproval.date) || date || '[show date]',
    `Venue: ${guide.venueDecision?.name || '[venue awaiting K.X decision]'}`,
    `Bands: ${primaryBands(guide).join(', ')}`,
    phase?.title,
    phase?.intro,
    ...(phase?.id === 'assets' ? [heading, flyerConcept || '[flyer direction]'] : []),
  ].join('\n');
};

const openPhase = async (pressed: HTMLButtonElement, { root, view }: GuideActionOptions): Promise<void> => {
  const picker = pressed.closest('[data-phase-switcher] dialog') as HTMLDialogElement | null;
  const isNavigation = Boolean(pressed.closest('.guide-steps, .phase-switcher'));
  // Focus moves for a choice in the picker, for a button in the content and for keyboard use. A
  // mouse click on the step navigation leaves it alone.
  const wantsFocus = Boolean(picker) || !isNavigation || pressed.matches(':focus-visible');
  // Taken before the wait, so that a member who has moved on while the work was being saved is not
  // pulled back.
  const isHere = fromHere();
  // If saving fails, the rest is skipped: the picker stays open and actOnGuide shows the message.
  await whileDisabled([pressed], () => saveUnsavedWork(root));
  if (!isHere()) return;
  const phase = path`#/production/${view.event.id}/${pressed.dataset.phase ?? ''}`;
  const route = withReturn(phase, showWorkspaceReturn(location.hash)?.href ?? '');
  picker?.close();
  // Setting the same hash again fires no hashchange, so a button for the current phase scrolls to
  // it instead.
  if (location.hash !== route) {
    // Left as a mark before the hash changes, on the main element if there is one, telling which
    // part should get focus.
    if (wantsFocus) (root.closest('main') ?? root).dataset.returnPhaseFocus = isNavigation ? 'navigation' : 'content';
    location.hash = route;
  } else if (!isNavigation) {
    const region = root.querySelector<HTMLElement>('[data-guide-phase]');
    region?.scrollIntoView({ block: 'start' });
    region?.focus({ preventScroll: true });
  }
};

/**
 * Keyed by the data-guide-action of a button. Verbs without an entry, such as add-row, pass
 * through actOnGuide without effect.
 */
const verbs: Record<string, (pressed: HTMLButtonElement, options: GuideActionOptions) => Promise<unknown>> = {
  phase: openPhase,
  async 'day-sheet'(pressed, { root, view, api }) {
    // The page's own record has the newest phases, but not the show's other newest facts.
    const read = () => api<GuidedView>(path`/workspace/shows/${view.event.id}`);
    // The dialog's code loads while the work is saved, but the read waits for the save, so the
    // record includes it.
    const [{ openDaySheet }, saved] = await whileDisabled([pressed], () =>
      Promise.all([import('./day-sheet-dialog.ts'), saveUnsavedWork(root).then(read)]),
    );
    // A redraw during the wait removes the button, and then no dialog opens.
    if (pressed.isConnected) openDaySheet(root, saved);
  },
  async 'copy-brief'(_, { view, phase, toast }) {
    const isCopied = await copyText(handoffBrief(view, phase));
    toast(isCopied ? 'Handoff brief copied.' : 'Clipboard unavailable. Your phase instructions remain visible here.');
  },
};

/**
 * Catches every failure of a verb itself, so the click listener can call it without waiting.
 */
export const actOnGuide = async (pressed: HTMLButtonElement, options: GuideActionOptions): Promise<void> => {
  const line = pressed.closest('dialog')?.querySelector<HTMLElement>('[data-phase-picker-error]');
  if (line) line.hidden = true;
  try {
    await verbs[pressed.dataset.guideAction ?? '']?.(pressed, options);
  } catch (failure) {
    // The message goes into the dialog while that is open; behind an open dialog a toast could be
    // missed.
    if (line?.closest('dialog[open]')) Object.assign(line, { hidden: false, textContent: messageOf(failure) });
    else options.toast(messageOf(failure));
  }
};
