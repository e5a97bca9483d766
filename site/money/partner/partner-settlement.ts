/** The page on which K.X. and a co-promoter settle a show. Every figure and every right is the server's. */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { pathForm } from '../../kit/forms/path-form.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import {
  button,
  deskHead,
  emptyLine,
  errorLine,
  fold,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PartnerSettlement, StatementFile, StatementVersion } from '../../records/partner-settlement-records.ts';
import { bodyOf, decisionForms, statementForm } from './statement-forms.ts';
import { releaseLine, statementView } from './statement-view.ts';
import './partner-settlement.css';

/**
 * Wraps the page in a frame that carries the settlement's address in a data attribute. That
 * attribute is the link between the parts: page writes it, and the downloads and the form handler
 * read it back from the document, so neither keeps the show in a variable. The body is built from
 * the server's view, whose flags decide which blocks appear. After drawing, mount attaches the
 * remembered typing and one click listener to the frame.
 */
const frame = (line: Value, body: Value, address = ''): Markup =>
  workSpace(
    [
      deskHead({
        back: { href: '#/work/finance', label: 'Back to Pay & finance' },
        title: 'Shared settlement',
        line,
      }),
      body,
    ],
    {
      className: 'partner-settlement',
      attributes: html`data-partner-settlement="${address}"`,
    },
  );

/**
 * The version number on the button is all that a download needs besides the frame's address.
 */
const releaseBlock = (version: StatementVersion): Markup =>
  section(`Released statement version ${version.number}`, fold('View approved statement', statementView(version)), {
    level: 3,
    line: releaseLine(version),
    attributes: html`data-key="release-${version.number}"`,
    actions: button('Download approved statement', { attributes: html`data-partner-download="${version.number}"` }),
  });

/**
 * The released versions are shown in reverse, so the last one the server lists comes first.
 * Reversing makes a copy, which matters because the statement form takes the last entry of the
 * same list as its starting point.
 */
const body = (view: PartnerSettlement): Value => {
  const { blockers, pending, released } = view;
  const nextActions = blockers.map(({ owner, label, href }) =>
    recordRow({
      title: label,
      stamp: stamp('waiting', owner),
      actions: linkButton(href, 'Open work', { small: true }),
    }),
  );
  // The error line is drawn even when there is nothing to download, because the download code
  // looks it up and writes to it without a test.
  return [
    hint('Both organizers approve each version. K.X. Finance releases the approved statement. Transfers are separate.'),
    blockers.length > 0 && panel('Next actions', recordList(nextActions)),
    view.releasedNeedsAmendment &&
      note(
        'warning',
        'The finance source changed after release. The existing release is retained. A new statement needs both organizer approvals.',
      ),
    pending && panel(`Statement version ${pending.number}`, [statementView(pending), decisionForms(view)]),
    view.canSubmit && panel(`Prepare version ${view.nextVersion}`, statementForm(view)),
    panel(
      'Released history',
      released.length ? released.toReversed().map(releaseBlock) : emptyLine('No shared statement has been released.'),
    ),
    errorLine('', { attributes: html`data-partner-download-error` }),
  ];
};

/**
 * The remembered typing is created once here and then follows the frame of each visit that is
 * mounted.
 */
export const createPartnerSettlementUI = (shell: ScreenHelpers) => {
  const typing = rememberedTyping(shell, { review: 'Review latest / keep typed fields' });

  const download = async (root: HTMLElement, pressed: HTMLButtonElement): Promise<void> => {
    const line = root.querySelector('[data-partner-download-error]') as HTMLElement;
    // Clears the message of an earlier failed attempt before the new one starts.
    line.textContent = '';
    try {
      // For version 3 this is the settlement's own address followed by /release/3.
      const address = `${root.dataset.partnerSettlement}/release/${pressed.dataset.partnerDownload}`;
      const { body, filename } = await whileDisabled([pressed], () => shell.api<StatementFile>(address));
      // The page may have been left or replaced while the request ran. In that case the pressed
      // frame is out of the document and the file is dropped without a word.
      if (root.isConnected)
        saveFile(new Blob([body], { type: 'text/plain;charset=utf-8' }), filename, { keptFor: 1000 });
    } catch (failure) {
      // Failures end here as text on the page, which is why the click listener can start a
      // download without waiting for it. The line sits at the bottom, so it is scrolled into view,
      // and only as far as needed.
      line.textContent = messageOf(failure);
      line.scrollIntoView({ block: 'nearest' });
    }
  };

  return {
    async page({ params: { show }, fresh }: Visit<{ show: string }>): Promise<Markup> {
      // The same address loads the view and goes into the frame, where it becomes the base for
      // downloads and posts.
      const address = path`/workspace/finance/show/${show}/partner-settlement`;
      const view = await fresh(shell.api<PartnerSettlement>(address));
      return frame(`${view.event.title} / ${dayLabel(view.event.date)}`, body(view), address);
    },
    failed(failure: unknown): Markup {
      // The router handles an expired session.
      if (statusOf(failure) === 401) throw failure;
      return frame('', note('error', messageOf(failure)));
    },
    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>('[data-partner-settlement]');
      // Does nothing when the drawn content holds no settlement frame.
      if (!root) return;
      typing.follow(root);
      // Listening on the frame covers every download button and link inside it, including those
      // that a later redraw puts there.
      root.addEventListener('click', ({ target }) => {
        const pressed = (target as Element).closest<HTMLButtonElement>('[data-partner-download]');
        if (pressed) void download(root, pressed);
        // If the next action is on this page, move to the first form.
        const isHere = (target as Element).closest('a')?.getAttribute('href') === location.hash;
        // A link to the current hash causes no navigation, so a click on it would seem dead. Focus
        // goes to the first visible input or select of an action form; text areas are not matched.
        if (isHere)
          root.querySelector<HTMLElement>('[data-partner-action] :is(input, select):not([type=hidden])')?.focus();
      });
    },
    form: pathForm(shell, {
      // Found from the form outwards, so a form must stay inside the frame to have a path.
      pathOf: (form) => form.closest<HTMLElement>('[data-partner-settlement]')?.dataset.partnerSettlement,
      rules: [{ convert: (post) => Object.assign(post, { body: bodyOf(post) }) }],
      onConflict: 'kept',
    }),
  };
};

export type PartnerSettlementUI = ReturnType<typeof createPartnerSettlementUI>;
