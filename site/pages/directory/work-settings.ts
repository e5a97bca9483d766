/** "Work & directory": whether and how a member or an organization is listed, and what work they offer. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, unrefreshedMessage } from '../../kit/forms/after-write.ts';
import { area, checked, choiceField, input, refreshChoicePicker, selectField } from '../../kit/forms/form-controls.ts';
import { goOn, type Sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { csv, labelledLinks } from '../../kit/forms/typed-lists.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  cluster,
  deskHead,
  dotted,
  emptyLine,
  formFrame,
  formGrid,
  hint,
  hinted,
  linkButton,
  note,
  panel,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { pageBackLink, returnFrom, scopedReturn } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { DirectoryEditorView, DirectorySettings, WorkSample } from '../../records/directory-records.ts';
import {
  capabilitiesOf,
  contactChoices,
  serviceRoles,
  workAvailability,
  workKinds,
} from '../shared/directory-options.ts';
import { asChoices, directoryTools, say, settingsAddress } from './directory-parts.ts';
import './work-listing.css';

const roleChoices = Object.entries(serviceRoles).map(([value, label]) => ({ value, label }));
/**
 * Marks the panels that align hides while work is switched off.
 */
const workPanel = { attributes: html`data-dir-work-fields` };
/**
 * Accepts only a whole request address for a kind that offers work, such as
 * #/directory/request/vendor/v. Both ends are anchored and the owner may hold no '?' or '#', so a
 * query, a second hash or another site does not fit.
 */
const requestPage = new RegExp(`^#/directory/request/(${workKinds.join('|')})/[^?#]+$`);

/**
 * Only a person's form has the age checkbox; an organization's form just states the member's own
 * confirmation and links to where it is set. align relies on this difference.
 */
const visibilityPanel = ({ kind, settings, scenes, adultConfirmed }: DirectoryEditorView, member: string): Markup =>
  panel('Directory visibility', [
    kind === 'person'
      ? [
          checked('listed', 'List me in People / optional, for all ages', settings.listed),
          checked(
            'adultConfirmed',
            'I confirm I am 18 or older / required for work features only',
            settings.adultConfirmed,
          ),
        ]
      : [
          cluster([
            html`<p>Your 18+ confirmation: <strong>${adultConfirmed ? 'Confirmed' : 'Not confirmed'}</strong></p>`,
            linkButton(settingsAddress('person', member), 'Your personal work settings', { kind: 'text' }),
          ]),
          hint(
            'Your own confirmation is managed on your personal Work & directory page. Only confirmed adult team contacts can receive these inquiries.',
          ),
        ],
    checked(
      'workEnabled',
      kind === 'person' ? 'Publish my services and work details' : 'Publish organization services',
      settings.workEnabled,
    ),
    hint('Publish your work listing to show your roles and samples. No date of birth is collected.'),
    formGrid([
      selectField(
        'sceneId',
        'Directory scene',
        [['', 'Choose scene'], ...scenes.map(({ id, name }) => [id, name] as const)],
        settings.sceneId,
      ),
      hinted(
        input('location', 'Public work service area / optional', settings.location, 'text', html`maxlength="120"`),
        'City or general area, not your home address',
      ),
    ]),
  ]);

/**
 * All capabilities are drawn, whatever the roles, and align then disables those that do not fit.
 * The contact field is drawn only for those who can manage, and settingsIn treats its absence as
 * no statement about the contact.
 */
const offerPanel = ({ settings, genres, canManage, people }: DirectoryEditorView): Markup =>
  panel(
    'What u offer',
    [
      choiceField('roles', 'Service roles / choose all that apply', roleChoices, { selected: settings.roles }),
      choiceField('capabilities', 'Capabilities', asChoices(capabilitiesOf()), { selected: settings.capabilities }),
      choiceField('genres', 'Genres / optional', asChoices(genres), { selected: settings.genres }),
      area('summary', 'Short work introduction / optional', settings.summary, html`maxlength="600"`),
      input(
        'aliases',
        'Other public work names / comma separated / optional',
        settings.aliases.join(', '),
        'text',
        html`maxlength="640"`,
      ),
      formGrid([
        selectField('availability', 'Availability', Object.entries(workAvailability), settings.availability),
        selectField(
          'contactPreference',
          'How people should contact u',
          Object.entries(contactChoices),
          settings.contactPreference,
        ),
      ]),
      canManage &&
        selectField(
          'contactUserId',
          'Additional approved inquiry contact / optional',
          [
            ['', 'Owners / access managers only'],
            ...people.map(({ id, name, username }) => [id, `${name} / @${username}`] as const),
          ],
          settings.contactUserId,
        ),
      hint('Not stated is different from available. No rates, booking or payment are implied.'),
    ],
    workPanel,
  );

/**
 * The sample's id is part of both field names and stands in data-id, so settingsIn can put the box
 * and its roles together again. A sample that is not chosen yet starts without roles.
 */
const sampleBox = ({ id, image, label, credit }: WorkSample, { samples }: DirectorySettings): Markup => {
  const chosen = samples.find((sample) => sample.id === id);
  return html`<fieldset class="work-sample-box" data-id="${id}" data-sample>
    <legend>${label || 'Public sample'}</legend>
    <img src="${image}" alt="" loading="lazy">
    ${checked(`sample_${id}`, 'Use this work sample', Boolean(chosen))}
    ${choiceField(`sampleRoles_${id}`, 'Sample roles', roleChoices, { selected: chosen?.roles ?? [], attributes: chooses(`sample_${id}`) })}
    ${hint(credit)}
  </fieldset>`;
};

/**
 * Each link is written as 'label | address' on its own line, the form that labelledLinks reads
 * back on saving.
 */
const samplesPanel = ({ settings, samples }: DirectoryEditorView): Markup =>
  panel(
    'Work links & samples',
    [
      area(
        'workLinks',
        'Work links / one label | HTTPS link per line',
        settings.workLinks.map(({ label, url }) => `${label} | ${url}`).join('\n'),
        html`maxlength="11000"`,
      ),
      hint(
        'Choose up to six photos from public posts or portfolios. Private media stays private. Each sample needs a matching service role.',
      ),
      samples.length
        ? html`<div class="work-sample-boxes">${samples.map((sample) => sampleBox(sample, settings))}</div>`
        : emptyLine(
            'No eligible public photos yet. U can add work links now and select photos after publishing a credited post or portfolio image.',
          ),
    ],
    workPanel,
  );

const settingsPage = (view: DirectoryEditorView, { hash, query }: Visit, member: string): Markup => {
  const { kind, id, name, privacy, revision, organizations } = view;
  // The return address comes from the page's query, so it is used only if it fits the pattern as a
  // whole. Otherwise it is undefined, and after saving the editor is drawn again instead of moving
  // on.
  const returnTo = requestPage.exec(query.get('returnTo') ?? '')?.[0];
  // The form carries its kind, id, revision and return address as data attributes. The sender
  // reads them from there, so a save concerns the settings that were drawn and not whatever the
  // address says by then.
  return workSpace(
    [
      scopedReturn(returnFrom(hash), '#/edit')
        ? pageBackLink('#/edit', 'Back to Edit my page')
        : directoryTools(member),
      deskHead({
        title: 'Work & directory',
        line: dotted(name, kind === 'person' ? 'Your personal listing' : 'Shared organization listing'),
      }),
      kind === 'person' &&
        privacy !== 'public' &&
        note(
          'warning',
          `Your profile is ${privacy}. It will stay out of the directory and new work requests while this privacy setting applies.`,
        ),
      formFrame({
        body: [
          visibilityPanel(view, member),
          offerPanel(view),
          samplesPanel(view),
          hint(
            'Saving applies only the directory choices above. Switching directory listing off does not delete your profile or private inquiry history.',
          ),
        ],
        actions: submitButton('Save directory choices'),
        attributes: html`data-dir-form="settings" data-key="settings ${kind} ${id}" data-kind="${kind}" data-id="${id}" data-revision="${revision}" data-return="${returnTo}"`,
      }),
      organizations.length > 0 &&
        panel(
          'Organizations u can edit',
          actions(organizations.map((own) => linkButton(settingsAddress(own.kind, own.id), own.name))),
          { className: 'work-organizations' },
        ),
    ],
    { width: 'form' },
  );
};

/**
 * Shows and enables the parts that apply: work needs the age confirmation, its panels need work, and a capability needs
 * its role.
 */
const align = (form: HTMLFormElement): void => {
  const boxes = (name: string) => [...form.querySelectorAll<HTMLInputElement>(`input[name=${name}]`)];
  // Withdrawing an offer also removes the tick, as '&&=' can only turn it off. Offering the box
  // again enables it but does not bring the tick back, so the member has to choose anew.
  const offer = (box: HTMLInputElement, isOffered: boolean) => {
    box.disabled = !isOffered;
    box.checked &&= isOffered;
  };
  // Relies on the visibility panel drawing this checkbox for each kind of owner.
  const [work] = boxes('workEnabled') as [HTMLInputElement];
  // every() is true for an empty list, so an organization's form, which has no age checkbox, can
  // always offer work. On a person's form the unticked box disables work and clears it.
  offer(
    work,
    boxes('adultConfirmed').every(({ checked }) => checked),
  );
  // Must come after the work checkbox is settled, since losing the age confirmation may just have
  // cleared it. The panels are only hidden: their fields stay enabled and are still saved.
  for (const part of form.querySelectorAll<HTMLElement>('[data-dir-work-fields]')) part.hidden = !work.checked;
  // Reads the roles ticked at this moment. With photographer and vendor ticked, unticking vendor
  // leaves the capabilities of photographer, and a ticked 'zines' is cleared while 'portraits'
  // stays.
  const allowed = capabilitiesOf(new FormData(form).getAll('roles').map(String));
  const capabilities = boxes('capabilities');
  for (const box of capabilities) {
    offer(box, allowed.includes(box.value));
    (box.parentElement as HTMLElement).dataset.scopeHidden = String(box.disabled);
  }
  // Comes last, so that the picker is refreshed from the final state of its boxes. Without
  // capabilities there is no picker to look for.
  refreshChoicePicker(capabilities[0]?.closest('[data-picker]'));
};

/**
 * Turns the form into the settings to store. Browsers leave disabled and unticked boxes out of
 * form data, so what align has withdrawn is missing here without a further check.
 */
const settingsIn = (form: HTMLFormElement, data: FormData): DirectorySettings => {
  const all = (name: string) => data.getAll(name).map(String);
  const { aliases, workLinks } = textsOf(data, 'aliases', 'workLinks');
  // The ids come from the drawn boxes and are then reduced to the ticked ones. A ticked sample s
  // with the role vendor becomes { id: 's', roles: ['vendor'] }; roles of an unticked sample are
  // dropped.
  const samples = [...form.querySelectorAll<HTMLElement>('[data-sample]')].map(({ dataset }) => dataset.id as string);
  // contactUserId is left out altogether when its field was not drawn. When it was drawn, an empty
  // choice is sent as an empty string, so the two cases stay distinct.
  return {
    ...textsOf(data, 'sceneId', 'location', 'summary', 'availability', 'contactPreference'),
    ...(data.has('contactUserId') && textsOf(data, 'contactUserId')),
    listed: data.has('listed'),
    workEnabled: data.has('workEnabled'),
    adultConfirmed: data.has('adultConfirmed'),
    roles: all('roles'),
    capabilities: all('capabilities'),
    genres: all('genres'),
    aliases: csv(aliases),
    workLinks: labelledLinks(workLinks),
    samples: samples.filter((id) => data.has(`sample_${id}`)).map((id) => ({ id, roles: all(`sampleRoles_${id}`) })),
  };
};

/**
 * Ties the editor together: edit draws the stored settings, mount and changed keep the form
 * consistent, and form sends it and decides where to go next.
 */
export const createWorkSettings = (shell: ScreenHelpers) => {
  const message = 'Directory choices saved.';
  return {
    async edit(visit: Visit<{ kind: string; owner: string }>): Promise<Markup> {
      const { kind, owner } = visit.params;
      return settingsPage(
        await shell.api<DirectoryEditorView>(path`/directory-settings/${kind}/${owner}`),
        visit,
        shell.userId(),
      );
    },

    // The page is drawn from stored values alone, so the dependent boxes and panels have to be
    // aligned once before the member touches anything.
    mount: (root: HTMLElement): void =>
      root.querySelectorAll<HTMLFormElement>('[data-dir-form="settings"]').forEach(align),

    // Called by the room when roles, work or the age confirmation change. The event below is sent
    // from the form itself, while the room's hook matches only those fields, so it does not lead
    // back here.
    changed(form: HTMLFormElement): void {
      align(form);
      // The checkboxes that changed with this one are unsaved edits too.
      form.dispatchEvent(new Event('change', { bubbles: true }));
    },

    form: {
      send(form, data) {
        const { kind = '', id = '', revision } = form.dataset;
        say(form, 'Saving…');
        // The number of the revision that was drawn goes with the settings, so the save is tied to
        // the state the member was editing.
        return shell.api(path`/directory-settings/${kind}/${id}`, 'PUT', {
          ...settingsIn(form, data),
          revision: Number(revision),
        });
      },
      async saved(_, form) {
        say(form, '');
        const back = form.dataset.return;
        // Without an accepted return address the member stays, and the editor is drawn again from
        // the stored settings.
        if (!back) return drawAfterWrite(shell, { message, session: true });
        shell.toast(message);
        // The refresh is awaited before leaving, so the next page is not opened ahead of it. The
        // settings are already stored by now, so a failed refresh only shows a message and the
        // member still moves on.
        await shell.refresh().catch(() => shell.toast(unrefreshedMessage));
        return goOn(form, back, shell.go);
      },
      onConflict: 'drawn',
    } satisfies Sending<unknown>,
  };
};

export type WorkSettings = ReturnType<typeof createWorkSettings>;
