/** The tabs of an organization that need a right: its editor, the badge review by staff, and its credit requests. */
import { type Api, path } from '../../kit/answers.ts';
import { area, checked, input, labelWithNote, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  fieldset,
  formFrame,
  formGrid,
  hint,
  note,
  panel,
  section,
  stack,
  submitButton,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import { dateTime, pictures } from '../../kit/small-markup.ts';
import { capitalised } from '../../kit/words.ts';
import type { OrganizationPageView, OrganizerCreditList } from '../../records/organization-records.ts';
import { contactPurposes, partnerTypes } from '../shared/organization-vocabulary.ts';
import type { Tab } from './community-organization.ts';
import { creditRequests } from './organizer-credits.ts';
import { addressOf, formHooks } from './public-body.ts';

/**
 * The browser holds typing in the field to this many characters; a value already in the markup may
 * be longer and stays whole until it is edited.
 */
const upTo = (longest: number): Markup => html`maxlength="${longest}"`;

/**
 * Turns records into select options: the id is what the form sends, the name is what people read.
 */
const named = (records: readonly { id: string; name: string }[]) =>
  records.map(({ id, name }) => ({ value: id, label: name }));

/**
 * An organization comes without `editor` for some viewers, and the tab is then empty. The fields
 * are filled from `raw`, while `page` gives the pictures now on show and the kind. Only a partner
 * gets the `partnerType` select, so the sender checks whether that field exists before it sends
 * one. A missing type preselects `other`.
 */
const editTab = ({ page, editor, revision }: OrganizationPageView): Markup => {
  if (!editor) return nothing;
  const { raw, scenes, people, contacts } = editor;
  // Ties the field name to the key in `raw`, so the three addresses share one limit of 2048
  // characters.
  const link = (name: 'website' | 'contactUrl' | 'supportUrl', label: string) =>
    input(name, `${label} / HTTPS`, raw[name], 'url', upTo(2048));
  // One picture has three fields whose names are built from its key: `photoFile`, `photoCredit`
  // and `clear_photo` for the photo. `imageOf` in organization-forms.ts builds the same names, so
  // both places must change together. The present picture is drawn only when there is an address
  // for it.
  const image = (key: 'photo' | 'banner', legend: string, address: string | undefined) =>
    fieldset(legend, [
      address && html`<img class="org-present-image" src="${address}" alt="">`,
      input(`${key}File`, 'Replace image / optional', '', 'file', html`accept="${pictures}" data-carried`),
      input(`${key}Credit`, 'Image credit', raw[`${key}Credit`], 'text', upTo(200)),
      checked(`clear_${key}`, 'Remove current image'),
    ]);
  // The empty first choice lets a purpose have no contact. The same list serves each purpose, and
  // `contacts[purpose]` picks the person now listed.
  const team = [
    { value: '', label: 'Not listed' },
    ...people.map(({ id, name, username }) => ({ value: id, label: `${name} / @${username}` })),
  ];
  // The data attributes carry what the sender needs beyond the typed fields. `data-revision` is
  // the state this form was drawn from, and `data-photo` and `data-banner` are sent back when a
  // picture is neither replaced nor removed; without them an untouched picture would be saved as
  // empty.
  const form = formFrame({
    attributes: html`${formHooks('profile', page)} data-revision="${revision}" data-photo="${raw.photo}" data-banner="${raw.banner}"`,
    body: [
      formGrid([
        wide(input('name', 'Organization name', raw.name, 'text', html`required ${upTo(140)}`)),
        select('sceneId', 'Scene', [{ value: '', label: 'Not set' }, ...named(scenes)], raw.sceneId),
        input('serviceArea', 'City / service area', raw.serviceArea, 'text', upTo(160)),
        page.kind === 'partner' &&
          select('partnerType', 'Organization type', Object.entries(partnerTypes), raw.partnerType || 'other'),
        area('bio', 'Mission / about', raw.bio, html`rows="4" ${upTo(1200)}`),
        input('genres', 'Genres / comma separated', raw.genres?.join(', '), 'text', upTo(500)),
        link('website', 'Official website'),
        link('contactUrl', 'Public contact destination'),
        link('supportUrl', 'Support destination'),
        area(
          'links',
          'Other official links / one HTTPS link per line',
          raw.links?.join('\n'),
          html`rows="2" ${upTo(20_000)}`,
        ),
      ]),
      formGrid([image('photo', 'Logo / profile image', page.image), image('banner', 'Banner', page.bannerUrl)]),
      fieldset(labelWithNote('Public team contacts / optional'), [
        hint(
          'Only selected, approved members whose profile and association are public appear. No personal email or phone is published.',
        ),
        formGrid(
          contactPurposes.map((purpose) => select(`contact_${purpose}`, capitalised(purpose), team, contacts[purpose])),
        ),
      ]),
      hint('A new name or official link requires another review.'),
    ],
    actions: submitButton('Save organization'),
  });
  return panel('Edit organization', form, {
    line: 'Public information only. Offers, budgets and private team notes stay in production.',
  });
};

/**
 * Without a verification record the state is an empty text and there is no last decision, so the
 * evidence and the representative start out blank.
 */
const verificationTab = (view: OrganizationPageView): Markup => {
  const { state = '', stored } = view.verification ?? {};
  // The state is shown in any case; the date and reason of the last decision appear only once one
  // is stored.
  const currentState = note('info', [
    html`<p>Current state: <strong>${spaced(state)}</strong></p>`,
    stored && html`<p>Last decision: ${dateTime(stored.at)} · ${stored.reason}</p>`,
  ]);
  // This form carries two revisions, one of the organization and one of its verification, and both
  // are sent with the decision. Stored evidence is filled in again, but the reason starts empty
  // and is required, so an old reason is not sent by accident. Both buttons submit the same
  // fields; the value of `action`, `verify` or `revoke`, tells them apart.
  const form = formFrame({
    attributes: html`${formHooks('verify', view.page)} data-revision="${view.revision}" data-verification-revision="${view.verificationRevision}"`,
    body: [
      select(
        'representativeId',
        'Approved representative',
        named(view.representatives ?? []),
        stored?.representativeId,
      ),
      area(
        'evidence',
        'Private official evidence / one HTTPS link per line / up to 5',
        stored?.evidence.join('\n'),
        html`rows="3" ${upTo(10_000)}`,
      ),
      area('reason', 'Private decision reason', '', html`required rows="2" ${upTo(1000)}`),
    ],
    actions: [
      submitButton('Confirm representation', { name: 'action', value: 'verify' }),
      submitButton('Remove badge', { name: 'action', value: 'revoke', kind: 'danger' }),
    ],
  });
  return panel('Representation review / admin only', [currentState, form], {
    line: 'Ownership and this badge are separate decisions. Check official links and confirm this approved owner or access manager represents the organization. No access is granted by the badge.',
  });
};

/**
 * The route names `promoter` outright, whatever kind the page has. The query of the address goes
 * to the server unchanged, which is how the chosen page of the list reaches it.
 */
const creditsTab = async (api: Api, { page }: OrganizationPageView, query: string): Promise<Markup> => {
  const list = await api<OrganizerCreditList>(path`/organization-profiles/promoter/${page.id}/credits` + query);
  // The links lead back to this same tab, and the page number is the one the server answered with,
  // not the one asked for.
  const paging = pager({
    hash: `${addressOf(page)}/manage/credits`,
    page: list.page,
    more: list.hasMore,
    previous: 'Previous credit requests',
    next: 'More credit requests',
  });
  return section('Show credit requests', stack([creditRequests(list.items), paging]), {
    line: 'Accept only accurate public credits. Accepting does not grant show editing, private financial access or ownership of another organization.',
  });
};

/**
 * Draws the one tab that was asked for inside the narrow form layout. `query` matters to the
 * credits alone, since the other tabs are built from the view without a request.
 */
export const manageTab = async (api: Api, view: OrganizationPageView, tab: Tab, query: string): Promise<Markup> => {
  // These are functions, so only the chosen tab does its work; the credits are not fetched while
  // someone edits the profile. A new `Tab` needs an entry here.
  const tabs = { edit: editTab, verification: verificationTab, credits: () => creditsTab(api, view, query) };
  // Two tabs give markup at once and one gives a promise; `await` takes either.
  return workSpace(await tabs[tab](view), { width: 'form' });
};
