/** The editor of a band's page. Sharing and publishing are the work of `../collaboration/`. */
import { hometownChoice, hometowns } from '../../account/shared/community-customization.ts';
import { apiError, messageOf, path } from '../../kit/answers.ts';
import { area, checked, choiceField, input, select } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actionBar, button, fold, formFrame, formGrid, hint, panel, section, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import type { BandDetail, BandKit, BandPage, BandWorkspace, RosterStatus } from '../../records/band-records.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import { formPress, saveDraft, sharedEditorOf } from '../collaboration/draft-buttons.ts';
import { collaborationPanel } from '../collaboration/panel.ts';
import { themeFields } from '../collaboration/theme-fields.ts';
import { bandWithDefaults, type KitWithDefaults } from './band-words.ts';
import { bindKit, type Presses } from './kit-editor.ts';
import { editorFields } from './kit-fields.ts';
import { workspaceFrame } from './workspace-frame.ts';

/**
 * Builds the form in which a band's page and press kit are edited, and wires its buttons once the
 * markup stands in the document. `editor` loads the workspace and the band's detail together,
 * refuses a visitor who lacks either permission, and leaves the workspace in `drawn`. `mount`
 * takes it from there, so it has to run after `editor`. A preview first flushes the shared draft
 * and then draws its values over the published kit. The roster status has its own form and sender
 * and is saved apart from the draft.
 */
const scenes = Object.entries({ '': 'Not selected', 'scene-morvane': 'Morvane' });
const towns = [
  ['', 'not specified'] as const,
  ...hometowns.map((code) => [code, code === 'MV' ? 'MV / Morvane' : code] as const),
];

const basics = (band: KitWithDefaults['band'], catalog: Catalog | undefined): Markup => {
  // The band's own genres are among the choices, so that one which nobody else uses can still be
  // shown as selected. Without a catalogue they are the only choices.
  const known = [
    ...band.genres,
    ...(catalog?.artists ?? []).flatMap(({ genres }) => genres),
    ...(catalog?.categories.genres ?? []),
  ];
  // The set drops duplicates before sorting: `punk, emo` from the band and `emo, ska` from the
  // catalogue give emo, punk, ska.
  const genres = [...new Set(known)].sort().map((value) => ({ value, label: value }));
  // The Instagram address has a field of its own and is taken out of this list. The comparison is
  // exact, so a link that differs by a closing slash stays in. The draft preview splits the text
  // at the same line breaks again.
  const links = band.links.filter((link) => link !== band.instagramUrl).join('\n');
  return panel('the band', [
    input('name', 'Band name', band.name, 'text', html`required maxlength="120"`),
    formattedField('bio', 'About the band', band.bio, html`maxlength="1200"`),
    choiceField('genres', 'Band genres', genres, { selected: band.genres }),
    formGrid([
      select('homeSceneId', 'Home scene / optional', scenes, band.homeSceneId),
      select('hometown', 'Hometown', towns, hometownChoice(band.hometown)),
    ]),
    input(
      'instagramUrl',
      'Instagram profile link or @handle',
      band.instagramUrl,
      'text',
      html`maxlength="300" autocapitalize="none" spellcheck="false"`,
    ),
    area('links', 'Music / website / other social links, one https link per line', links, html`rows="3"`),
  ]);
};

const history = (band: BandPage): Markup =>
  panel('band history', [
    checked('historyVisible', 'Show band history and past-member credits publicly', band.historyVisible),
    formattedField('history', 'Band history', band.history, html`maxlength="5000"`),
    area('pastMembers', 'Past members / optional public credits', band.pastMembers, html`maxlength="2000" rows="3"`),
  ]);

/**
 * The status at the time of drawing goes into the form as the text `true` or `false`. `rosterForm`
 * reads it back from there when it sends.
 */
const adminSettings = (id: string, inactive = false): Markup =>
  fold(
    'Admin settings',
    formFrame({
      body: [
        checked('inactive', 'Inactive in booking roster', inactive),
        hint(
          'Only admins can see inactive bands in the booking roster. The community page and existing lineups stay accessible.',
        ),
      ],
      actions: button('Save roster status', { submit: true }),
      attributes: html`data-band-roster-status="${id}" data-previous-inactive="${String(inactive)}"`,
    }),
    { boxed: true },
  );

/**
 * The first two buttons are recognised in `mount` by these attributes, so a renamed attribute has
 * to change there as well.
 */
const buttons = (): Markup =>
  actionBar([
    button('Save draft', { attributes: html`data-artist-save-draft` }),
    button('Preview draft', { attributes: html`data-artist-preview` }),
    submitButton('Publish page'),
  ]);

export type BandEditorScreen = ReturnType<typeof createBandEditor>;

export const createBandEditor = (shell: ScreenHelpers) => {
  const { api, state, toast } = shell;
  /** The workspace of the page that is about to be shown. */
  let drawn: BandWorkspace | undefined;

  const preview = async (form: HTMLFormElement): Promise<void> => {
    // The values come out of the flush, so typing that was still waiting is part of the preview.
    // The preview's code is imported here and is not loaded until somebody asks for one.
    const [{ values }, published, { draftPreview }] = await Promise.all([
      sharedEditorOf(state).flush(),
      api<BandKit>(path`/bands/${form.dataset.id ?? ''}/kit`),
      import('./draft-preview.ts'),
    ]);
    const markup = await draftPreview(state, published, values);
    // The editor may have been left during the loading. Then no window opens over the page that
    // took its place.
    if (form.isConnected) shell.modal(markup, true);
  };

  const rosterForm: Sending<unknown> = sending({
    // An unticked box is missing from the form data, so `has` gives the new status as true or
    // false. The earlier status goes along with it.
    send: ({ dataset }, data) =>
      api<RosterStatus>(path`/bands/${dataset.bandRosterStatus ?? ''}/roster-status`, 'PUT', {
        inactive: data.has('inactive'),
        previousInactive: dataset.previousInactive === 'true',
      }),
    // Only the remembered earlier status is renewed; the box stays as the administrator set it. If
    // the form was drawn as active and someone else has marked the band inactive since,
    // `previousInactive` turns from `false` to `true`, and the next attempt starts from that.
    async onConflict({ dataset }) {
      const { rosterInactive } = await api<BandDetail>(path`/bands/${dataset.bandRosterStatus ?? ''}`);
      dataset.previousInactive = String(rosterInactive);
    },
    // The form is not redrawn here, so the saved status has to become the earlier one for the next
    // save.
    saved({ inactive }: RosterStatus, form) {
      form.dataset.previousInactive = String(inactive);
      toast(inactive ? 'Band marked inactive.' : 'Band marked active.');
    },
  });

  return {
    rosterForm,

    async editor({ params, fresh }: Visit<{ band: string }>): Promise<Markup> {
      const [workspace, detail] = await fresh(
        Promise.all([
          api<BandWorkspace>(path`/bands/${params.band}/workspace`),
          api<BandDetail>(path`/bands/${params.band}`),
        ]),
      );
      // Both checks come before `drawn` is set. After a refusal `drawn` can still hold the
      // workspace of an earlier visit, which is why `mount` looks for the form too.
      if (!workspace.canEdit) throw apiError('Page editing needs separate approval.', 403);
      if (!detail.canEdit)
        throw apiError('An administrator must approve your band link before u can edit this page.', 403);
      drawn = workspace;
      // The editable history is spread last, so its fields win over those of the same name in the
      // band. The defaults then fill what is still missing.
      const band = bandWithDefaults({ ...detail.band, ...detail.editableHistory });
      const isAdmin = isAdministrator(state.session);
      // Without `workspace.editor` the kit fields are left out, and `mount` skips their handlers
      // on the same condition. The two must stay in step, because `bindKit` looks up fields by
      // name.
      const form = formFrame({
        body: [
          collaborationPanel(),
          basics(band, state.catalogue),
          workspace.editor && editorFields(workspace.editor),
          history(band),
          themeFields('artist', band, isAdmin),
        ],
        bar: buttons(),
        attributes: html`id="band-page-form" data-id="${band.id}" data-revision="${detail.revision}"`,
      });
      // The roster form stands beside the page form and not within it, as HTML does not allow a
      // form inside a form.
      const page = section(
        'Page editor & press kit',
        [isAdmin && adminSettings(band.id, detail.rosterInactive), form],
        {
          className: 'band-editor',
          line: 'Edit the shared draft, preview it, then publish when ready. Save draft keeps it private for later.',
        },
      );
      return workspaceFrame(workspace, 'page', page);
    },

    mount(root: HTMLElement): void {
      const form = root.querySelector<HTMLFormElement>('#band-page-form');
      if (!form || !drawn) return;
      // The preview works for every editor of the page. The kit's handlers join when there is an
      // `editor`; spreading `undefined` adds nothing.
      const presses: Presses = {
        'data-artist-preview': () => preview(form),
        ...(drawn.editor && bindKit(api, form, drawn, drawn.editor)),
      };
      // Finds the work by the first known attribute that the button carries. For a button without
      // one the result is `undefined`, and the click takes its normal course. Saving the draft is
      // answered first, because it does not go through `formPress`.
      const press = (pressed: HTMLElement): Promise<void> | undefined => {
        if (pressed.matches('[data-artist-save-draft]'))
          return saveDraft(pressed, shell, 'Draft saved privately. Public page unchanged.');
        const work = Object.entries(presses).find(([hook]) => pressed.hasAttribute(hook))?.[1];
        return work && formPress(pressed, () => work(pressed));
      };
      // One listener on the form also serves buttons in rows that are added later. A click can
      // land on an element inside a button, hence `closest`.
      form.addEventListener('click', ({ target }) => {
        const pressed = (target as Element).closest('button');
        if (pressed) press(pressed)?.catch((failure) => toast(messageOf(failure)));
      });
    },
  };
};
