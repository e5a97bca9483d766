/** The screen of promotion: its pages, its forms, and the buttons that copy and download. */
import { messageOf, path } from '../../kit/answers.ts';
import { sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile } from '../../kit/forms/files.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { copyText, fieldToCopy } from '../../kit/page/copy.ts';
import { pathOf, queryOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { liveDesk } from '../../operations/shared/live-desk.ts';
import type { PromoExport, PromoItemView, PromoShowView } from '../../records/promotion-records.ts';
import { marketingForms } from './marketing-forms.ts';
import { backToPromotion } from './marketing-markup.ts';
import {
  attributionPlace,
  bandPlace,
  itemPlace,
  overviewPlace,
  type Place,
  packPlace,
  showPlace,
  storiesPlace,
  storyPlace,
} from './marketing-views.ts';

/**
 * Connects the promotion pages to a live desk and handles their forms, copying and downloads.
 * Requesting a page notes its server path in `routes.asked`; `mount` moves it to `routes.shown`
 * once the desk has a section. Forms and buttons use `shown`, so they act on the page on display
 * and not on one still loading. The copy and download buttons ask the server again at each press
 * instead of using what is on screen.
 */
export type MarketingUI = ReturnType<typeof createMarketingUI>;

/**
 * Does nothing on pages without a caption and its preview. The caption is read after the import
 * has finished, so the text typed meanwhile is included.
 */
const showPreview = async (section: Element): Promise<void> => {
  const caption = section.querySelector<HTMLTextAreaElement>('[data-marketing-caption]');
  const preview = section.querySelector('[data-caption-preview]');
  if (caption && preview) fill(preview, (await import('./item-page.ts')).captionPreview(caption.value));
};

/**
 * On a page without a search box or choices, the list is empty and the search text undefined.
 */
const narrowChoices = (section: Element): void => {
  const search = section.querySelector<HTMLInputElement>('[data-marketing-search]');
  narrow(section.querySelectorAll<HTMLElement>('[data-marketing-choices] > label'), search?.value);
};

/** Shows the result of a press in `line`. */
const answering = (pressed: HTMLElement, line: Element | null | undefined, work: () => Promise<Value>) =>
  whileDisabled([pressed as HTMLButtonElement], async () => {
    // A failure becomes its message and appears in the same line as a success. An empty outcome
    // clears what an earlier press left there.
    const outcome = await work().catch(messageOf);
    if (line) fill(line, html`${outcome}`);
  });

export const createMarketingUI = (shell: ScreenHelpers) => {
  const { api } = shell;
  const desk = liveDesk(shell, {
    title: 'Promotion',
    back: backToPromotion,
    root: 'data-marketing-workspace',
    news: 'offered',
    review: 'Review latest / keep typed fields',
    hooks: {
      root: html`data-marketing-workspace`,
      live: html`data-marketing-live`,
      retry: html`data-marketing-retry`,
      success: html`data-marketing-flash`,
    },
    texts: {
      newer: 'Source updates are ready. Your typing stays here. ',
      down: () => '',
      retry: 'Retry',
      ended: 'This promotion access is no longer available.',
    },
  });
  /** The server paths of the page that was last requested, and of the current one. */
  const routes = { asked: '', shown: '' };

  // With `draw` the desk treats the message as the end of a save; without it, the message is only
  // kept.
  const said = (message: string, draw: boolean) => (draw ? desk.saved(message) : desk.say(message));
  const { review, write } = marketingForms(shell, { route: () => routes.shown, view: desk.view, said });
  // Turns `/workspace/marketing/show/a/item/b7` into `/workspace/marketing/show/a`, and leaves the
  // path of a show page as it is. Captions and assets are requested below the show, from either
  // page.
  const showRoute = () => routes.shown.replace(/\/item\/[^/]*$/, '');

  // Wraps a place function so that each request for a page also records its path.
  const drawn =
    <Places>(placeOf: (shell: ScreenHelpers, visit: Visit<Places>) => Place) =>
    (visit: Visit<Places>): Promise<Markup> => {
      const { route, page } = placeOf(shell, visit);
      routes.asked = route;
      return desk.page(visit, page);
    };

  return {
    overview: drawn(overviewPlace),
    show: drawn(showPlace),
    item: drawn(itemPlace),
    attribution: drawn(attributionPlace),
    band: drawn(bandPlace),
    pack: drawn(packPlace),
    stories: drawn(storiesPlace),
    story: drawn(storyPlace),

    mount(container: HTMLElement): void {
      const section = desk.mount(container);
      // Without a section no listener is added, and `routes.shown` keeps its former path.
      if (!section) return;
      routes.shown = routes.asked;
      const follow = () => {
        narrowChoices(section);
        void showPreview(section);
      };
      // Both events bubble up to the section, so fields that are replaced later are covered too. A
      // redraw counts as well, because fresh markup has neither the narrowed choices nor the
      // caption preview.
      for (const type of ['input', 'kx-redrawn']) section.addEventListener(type, follow);
      section.addEventListener('keydown', (event) => {
        // Enter in a text field would submit the form around it, while this box only narrows the
        // choices.
        if (event.key === 'Enter' && (event.target as Element).matches('[data-marketing-search]'))
          event.preventDefault();
      });
      // The fields can hold text before the first event, so choices and preview are brought in
      // line once at the start.
      follow();
      // An address with `focus=changes` scrolls to the form for changes, in the next frame.
      // Nothing happens if the page has no such form.
      if (queryOf(location.hash).get('focus') === 'changes')
        requestAnimationFrame(() =>
          section.querySelector('[data-marketing-action="changes"]')?.scrollIntoView({ block: 'center' }),
        );
    },

    // The review runs apart from the desk, so both have to be stopped.
    stop(): void {
      desk.stop();
      review.stop();
    },

    forms: {
      write,
      reviewed: review.form,
      filters: sending({
        staysUnsaved: true,
        // Writes nothing to the server: the filters go into the address, and the page is loaded
        // from there. It starts from the current query, so settings that the form does not carry
        // survive. A field 'channel' with ' email ' gives `channel=email`, and an empty field
        // removes its name.
        send(form, data) {
          const query = queryOf(location.hash);
          for (const [name, value] of data)
            if (value) query.set(name, String(value).trim());
            else query.delete(name);
          // The new filters may leave fewer pages than the one now open, so the list starts at the
          // first again.
          query.set('page', '1');
          // The values are about to be in the address, so they must not count as unsaved typing
          // when the page changes.
          forgetTyping(form);
          shell.go(`${pathOf(location.hash)}?${query}`);
        },
      }),
    },

    // Replaces the caption only in its field; nothing is saved until the form is sent. If the
    // question is declined, nothing is requested.
    async regenerate(pressed: HTMLElement): Promise<void> {
      if (
        !confirm(
          'Replace this working caption with a fresh draft from the current show facts? Your saved history stays intact.',
        )
      )
        return;
      const form = pressed.closest('form') as HTMLFormElement;
      const { purpose = '', channel = '', assetId } = Object.fromEntries(new FormData(form)) as Record<string, string>;
      // Without a chosen asset, or with one that the view does not list, this is undefined, and
      // `withCredit` is called without an asset.
      const asset = desk.view<PromoItemView>().assets.find(({ id }) => id === assetId);
      await answering(pressed, errorLine(form), async () => {
        const { copy } = await api<{ copy: string }>(
          `${showRoute()}/caption?${new URLSearchParams({ purpose, channel })}`,
        );
        const { withCredit } = await import('./item-page.ts');
        // The page can be redrawn while the request runs, so the form is looked up again and not
        // taken from the press.
        const caption = presentForm(form).elements.namedItem('copy') as HTMLTextAreaElement;
        caption.value = withCredit(copy, asset, asset?.creditUrl);
        // Setting `value` in code fires no event. This one bubbles to the listener in `mount`,
        // which redraws the preview.
        caption.dispatchEvent(new Event('input', { bubbles: true }));
        // The new caption is the visible result, so the line is only cleared of an earlier error.
        return '';
      });
    },

    async copyCaption(pressed: HTMLElement): Promise<void> {
      const caption = async () => {
        const { item } = await api<Required<PromoItemView>>(routes.shown);
        // A draft can be copied even when the show facts have changed. In any other state an
        // outdated caption is refused, and the error's message becomes the outcome.
        if (!item.current && item.state !== 'draft')
          throw new Error('Show facts changed. Review a corrected caption before sharing it.');
        return item.copy;
      };
      // `copyText` gets the promise and not the finished text. Browsers tie writing to the
      // clipboard to a recent press, and waiting for the server first could use up that time.
      const copy = async () =>
        (await copyText(caption()))
          ? 'Caption copied. Nothing was posted.'
          : 'Copying isn’t available here. Select the caption and copy it.';
      const outcome = await whileDisabled([pressed as HTMLButtonElement], () => copy().catch(messageOf));
      desk.say(outcome);
      // The outcome was given to the desk before this, so a successful redraw can show it. If the
      // page is not drawn or the reading fails, a toast says it instead.
      const isDrawn = await shell.render({ again: 'read' }).catch(() => false);
      if (isDrawn === false) shell.toast(outcome);
      else sayIfOutOfSight(shell, '[data-marketing-flash]');
    },

    copyPackage(pressed: HTMLElement): Promise<void> {
      const line = document.querySelector('[data-marketing-pack-status]');
      // Taken at the press, before any waiting, as the version the user saw.
      const shown = desk.view<PromoShowView>().promoPackage;
      const approved = async () => {
        const { promoPackage: pack } = await api<PromoShowView>(routes.shown);
        // With revision 3 on screen and 4 on the server, nothing is copied. The same goes for a
        // pack that is gone or has another id.
        if (!pack || pack.id !== shown?.id || pack.revision !== shown.revision)
          throw new Error('This promo pack changed. Review the latest approved version.');
        const { caption, link, credits } = pack;
        // Resolves a relative link against this site, so that it also works where the text is
        // pasted. Missing credits leave no blank line.
        return [caption, new URL(link, location.origin).href, credits].filter(Boolean).join('\n');
      };
      return answering(pressed, line, async () => {
        // The text goes into the element directly after the status line, so the markup has to keep
        // the two next to each other.
        const byHand = (text: string) =>
          fieldToCopy(line?.nextElementSibling as Element, 'Approved package to copy', text);
        return (await copyText(approved(), byHand))
          ? 'Approved promo package copied.'
          : 'Select and copy the approved text below.';
      });
    },

    download(pressed: HTMLElement): Promise<void> {
      // These come from `data-marketing-asset` and `data-version` on the button.
      const { marketingAsset = '', version = '' } = pressed.dataset;
      return answering(
        pressed,
        pressed.closest('.panel, .fold')?.querySelector('[data-marketing-result]'),
        async () => {
          const file = await api<PromoExport>(showRoute() + path`/asset/${marketingAsset}?version=${version}`);
          // The answer has one of two shapes: with a `url` it becomes a link for the user to open,
          // otherwise it is a file that is saved at once.
          if ('url' in file)
            return outsideLink(file.url, `Open approved export / ${file.credit || 'Credit not recorded'}`);
          // `downloadFile` takes the name as `filename`, while the answer calls it `name`.
          downloadFile({ ...file, filename: file.name }, document.createElement('a'));
          // Without a credit the sentence is left out entirely, but missing usage terms are
          // replaced by a reminder to confirm permission.
          const credit = file.credit ? `Credit: ${file.credit}. ` : '';
          return `Downloaded current approved export. ${credit}${file.usage || 'Confirm reuse permission before publishing.'}`;
        },
      );
    },
  };
};
