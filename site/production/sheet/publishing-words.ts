/** What saving the sheet as it stands does to the public listing, and what the last save did. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { linkButton, note } from '../../kit/parts.ts';
import type { GuidedView } from '../../records/production-records.ts';
import type { SheetTexts } from '../../records/show-sheet-records.ts';

/**
 * The order here is the order in which missing facts are named.
 */
const wanted: [name: keyof SheetTexts, label: string][] = [
  ['venueId', 'venue'],
  ['age', 'ages'],
  ['doorsTime', 'doors'],
  ['startTime', 'music start'],
  ['lineup', 'lineup'],
  ['description', 'public description'],
  ['price', 'ticket price'],
];

/** Empty when a save publishes nothing. */
export const publishingWords = ({ project, guide }: GuidedView, said: FormData): string => {
  const { homepageTicket, sheetFacts: saved } = guide;
  const { eligible, mode } = homepageTicket;
  // A listed show is already public, so saving it announces nothing.
  if (!eligible || mode === 'listing') return '';
  // Without a ticket link a save can at most list a private show as a Sneak Peek; a show that is
  // already a teaser gets no message.
  if (!String(said.get('url') ?? '').trim())
    return said.has('sneakPeek') && mode === 'private' ? 'This save lists the show as a Sneak Peek.' : '';
  // The saved fact stands in only for a field that the form does not contain. A field that was
  // emptied there is `''`, which `??` keeps, so it counts as missing.
  const missing = wanted.filter(([name]) => !String(said.get(name) ?? saved[name]).trim()).map(([, label]) => label);
  // An empty lineup is already named among the missing facts, so its confirmation is not named as
  // well.
  const isBillOpen = project.data.checks.lineup !== 'confirmed' && !missing.includes('lineup');
  const open = [...missing, !saved.flyer && 'flyer', isBillOpen && 'a confirmed lineup'].filter(Boolean);
  return `This save publishes the show.${open.length ? ` It becomes public at once, still without: ${open.join(', ')}.` : ''}`;
};

/**
 * Reads the mode after the save. Any mode other than `private` and `listing` is worded as a Sneak
 * Peek, and the link appears only if there is a public event.
 */
export const listingNews = ({ guide }: GuidedView): Markup => {
  const { homepageTicket, publicEventId } = guide;
  const { mode } = homepageTicket;
  if (mode === 'private') return note('info', 'Fans no longer see this show.');
  const words = mode === 'listing' ? 'This show is public now.' : 'This show is listed as a Sneak Peek now.';
  return note('saved', words, {
    actions: publicEventId && linkButton(path`#/event/${publicEventId}`, 'View public page', { small: true }),
  });
};
