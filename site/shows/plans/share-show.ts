/** Sharing a show: its link, its facts as text, and a picture for stories. */
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { EventPage } from '../../records/show-answers.ts';
import { sharedFacts, sharedText } from '../shared/shared-facts.ts';
import { copy, copyField, plansButton, say, statusLine } from './plans-parts.ts';

/**
 * The verbs work on the show that open has read, so open has to succeed before they run.
 */
export const createSharing = ({ api, dialog, modal }: Pick<ScreenHelpers, 'api' | 'dialog' | 'modal'>) => {
  /** The show whose dialog was last opened. */
  let shared: EventPage;

  const read = (id: string) => api<EventPage>(path`/events/${id}`);

  // Copying and sharing read this field, so they send just what the member sees, with or without
  // the question.
  const text = () => dialog.querySelector('[data-plan-summary]') as HTMLTextAreaElement;

  // Does nothing when the dialog has no checkbox, as when other content has taken its place during
  // a request.
  const writeText = (): void => {
    const together = dialog.querySelector<HTMLInputElement>('[data-plan-together]');
    if (together) text().value = sharedText(shared, together.checked);
  };

  const open = async (id: string): Promise<void> => {
    shared = await read(id);
    modal(html`<h2>Share this show</h2>
      <p>Current public details only. No saved plans, Going choices or private production information.</p>
      ${copyField('canonicalLink', 'Canonical show link', sharedFacts(shared).link, html`data-plan-copy-link`)}
      ${area('summary', 'Text summary', sharedText(shared, false), html`rows="8" readonly data-plan-summary`)}
      <label class="checkbox-line"><input type="checkbox" data-plan-together>Include “Want to go together?”</label>
      <div class="actions">
        ${plansButton('copy-share', 'Copy link', { loud: true })}
        ${plansButton('copy-summary', 'Copy text')}
        ${'share' in navigator && plansButton('native-share', 'Share…')}
        ${plansButton('story-card', 'Download story card')}
      </div>
      ${statusLine}
      <p class="muted">Sharing doesn’t create a group, expose your plans or mark anyone Going.</p>`);
    // The checkbox exists only after modal has drawn it, and each opening draws a new one.
    dialog.querySelector('[data-plan-together]')?.addEventListener('change', writeText);
  };

  const shareElsewhere = async (): Promise<void> => {
    try {
      // Browsers allow sharing only shortly after a press, so nothing is awaited before this call.
      await navigator.share({ title: shared.event.title, text: text().value, url: sharedFacts(shared).link });
      say(dialog, 'Share options opened.');
    } catch (failure) {
      // Closing the system's share sheet rejects with AbortError. That and real failures end in
      // the status line, not with the caller.
      const cancelled = failure instanceof Error && failure.name === 'AbortError';
      say(
        dialog,
        cancelled
          ? 'Share cancelled. Your choices are unchanged.'
          : 'Native sharing isn’t available. Copy the link or text instead.',
      );
    }
  };

  // Reads the show again so that the card has current facts, and loads the drawing code only when
  // a card is asked for.
  const saveCard = async (): Promise<void> => {
    const { id } = shared.event;
    const [view, { drawStoryCard }] = await Promise.all([read(id), import('./story-card.ts')]);
    // Another show may have been opened during the requests. Then its facts and text stay, and the
    // file is still made for the show that was pressed, from view and the id kept above.
    if (shared.event.id === id) {
      shared = view;
      writeText();
    }
    saveFile(await drawStoryCard(view), `kx-show-${id}.png`);
    say(
      dialog,
      'Story card downloaded with current details and available flyer credit. Included artwork stays uncropped.',
    );
  };

  return {
    open,
    verbs: {
      'copy-share': () => copy(dialog, sharedFacts(shared).link),
      'copy-summary': () => copy(dialog, text().value),
      'native-share': shareElsewhere,
      'story-card': saveCard,
    },
  };
};
