/** The last two proofs of a flyer side by side. Their pictures are loaded when the fold is opened. */
import { isPicture, privatePicture } from '../../crew/shared/workspace-flyers.ts';
import type { Api } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { button, fold, segmented } from '../../kit/parts.ts';
import type { TaskDelivery, WorkTask } from '../../records/task-records.ts';

/**
 * The order matches the last two deliveries, older first. The same words serve as labels and as
 * values of the data attributes, so both uses change together.
 */
const sides = ['Previous', 'Latest'];

/**
 * The picture is drawn without a `src`, which is what `open` looks for when it decides what to
 * load. A file that is no picture falls through to the link, and an address that fails the https
 * check is not linked.
 */
const proofBody = ({ fileId, version, url }: TaskDelivery, files: WorkTask['files']): Markup => {
  if (files.some(({ id, mime }) => id === fileId && isPicture(mime)))
    return html`<img data-proof-file="${fileId}" alt="Flyer proof version ${version}"><p role="status">Loading preview…</p>`;
  return html`<p>${httpsAddress(url) ? outsideLink(url, 'Open linked proof') : 'Preview unavailable.'}</p>`;
};

/**
 * With fewer than two deliveries there is nothing to compare, and `mountFlyerComparison` then
 * finds no fold. The pressed button and the attribute on the fold both begin at "Latest" and have
 * to agree.
 */
export const flyerProofComparison = ({ kind, files, data }: WorkTask): Markup => {
  if (kind !== 'flyer' || data.deliveries.length < 2) return nothing;
  const choices = sides.map((side) =>
    button(side, { pressed: side === 'Latest', attributes: html`data-proof-choice="${side}"` }),
  );
  // With versions 1, 2 and 3 this takes 2 as "Previous" and 3 as "Latest".
  const proofs = data.deliveries.slice(-2).map(
    (delivery, at) => html`<section data-proof-side="${sides[at]}">
      <h3>${sides[at]} · v${delivery.version} <small>${delivery.stage}</small></h3>
      ${proofBody(delivery, files)}${delivery.note && html`<p>${delivery.note}</p>`}
    </section>`,
  );
  return fold(
    'Compare last two proofs',
    [segmented('Flyer proof version', choices), html`<div class="proof-pair">${proofs}</div>`],
    { attributes: html`data-flyer-comparison="Latest"` },
  );
};

export const mountFlyerComparison = (root: Element, api: Api, signal: AbortSignal): void => {
  const comparison = root.querySelector<HTMLDetailsElement>('[data-flyer-comparison]');
  if (!comparison) return;
  // Stops a second round of requests when the fold is closed and reopened during loading. A
  // failure resets it, so the next opening tries again, and only for pictures that still have no
  // `src`.
  let isAsked = false;

  const load = async (image: HTMLImageElement): Promise<void> => {
    // The status line has to directly follow the picture in `proofBody`.
    const line = image.nextElementSibling as HTMLElement;
    line.textContent = 'Loading preview…';
    // A failed request becomes an empty address and is handled like a missing one. The signal is
    // checked after the wait, so that a page already left is not changed.
    const address = await privatePicture(api, image.dataset.proofFile ?? '', signal).catch(() => '');
    if (signal.aborted) return;
    if (address) {
      image.src = address;
      line.hidden = true;
    } else {
      line.textContent = 'Couldn’t load this proof.';
      isAsked = false;
    }
  };

  const open = (): void => {
    if (!comparison.open || isAsked) return;
    isAsked = true;
    for (const image of comparison.querySelectorAll<HTMLImageElement>('[data-proof-file]:not([src])')) void load(image);
  };

  // One listener serves the whole fold; clicks elsewhere in it find no choice and are ignored.
  // Exactly one button ends up pressed.
  const choose = ({ target }: Event): void => {
    const side = (target as Element).closest<HTMLElement>('[data-proof-choice]')?.dataset.proofChoice;
    if (!side) return;
    comparison.dataset.flyerComparison = side;
    for (const choice of comparison.querySelectorAll<HTMLElement>('[data-proof-choice]'))
      choice.ariaPressed = String(choice.dataset.proofChoice === side);
  };

  comparison.addEventListener('toggle', open, { signal });
  comparison.addEventListener('click', choose, { signal });
};
