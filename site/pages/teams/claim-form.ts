/** Finding a page, and the form that asks for a connection with it or for a new one. */
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  deskHead,
  emptyLine,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  panel,
  section,
  submitButton,
} from '../../kit/parts.ts';
import type { NamedScene, PageIdentity, PageMatches, SharedPage } from '../../records/page-team-records.ts';
import {
  asksForActions,
  claimTypes,
  keysOf,
  newPartnerTypes,
  pageActions,
  pageKinds,
  relationships,
} from '../shared/page-vocabulary.ts';
import {
  actionBoxes,
  associationSelect,
  choice,
  frame,
  identityCard,
  limit,
  navigation,
  requestAddress,
} from './team-parts.ts';

/**
 * Builds the page search and the two request forms, one for a connection with an existing page and
 * one for a new page. Both forms are made by the same claimForm from a connection panel, the
 * evidence panel and the draft or submit buttons; a new page puts an identity panel in front. The
 * kind, the id and the identity revision travel as data attributes of the form, not as fields.
 * Everything here returns markup except alignClaimForm, which changes a form that is already on
 * the page.
 */
const matchCards = (pages: readonly SharedPage[], label: string): Markup =>
  html`<div class="pg-matches">${pages.map((page) => identityCard(page, linkButton(requestAddress(page), label, { small: true }), 3))}</div>`;

/**
 * The heading counts all matches, while items holds those of the current result page. The link to
 * request a new page is drawn with or without matches, and passes the kind and the search text on
 * as the name.
 */
export const claimSearch = ({ total, items, page, hasMore }: PageMatches, kind: string, q: string): Markup => {
  // The search form's key and the pager share this address, so both stand for the same kind and
  // text.
  const hash = path`#/claims/search?kind=${kind}&q=${q}`;
  return frame([
    navigation,
    deskHead({
      title: 'Find Your Page',
      line: 'Search first. Compare the name and official links before requesting access or creating a page.',
    }),
    formFrame({
      body: [
        selectField('kind', 'Page type', Object.entries(pageKinds), kind),
        input('q', 'Page name', q, 'search', limit(120)),
        submitButton('Search pages'),
      ],
      className: 'pg-search',
      attributes: html`data-page-search data-key="${hash}" role="search"`,
    }),
    section(`Possible matches / ${total}`, [
      items.length
        ? matchCards(items, 'This is the page / request a connection')
        : emptyLine('No matching public page. Try another spelling.'),
      pager({ hash, page, more: hasMore, previous: 'Previous matches', next: 'More matches' }),
    ]),
    linkButton(path`#/claims/new?kind=${kind}&name=${q}`, 'Not listed? Request a new page'),
  ]);
};

/* ---- The request ---- */

const identityPanel = (kind: string, name: string, scenes: readonly NamedScene[]): Markup =>
  panel(
    'Page identity',
    formGrid([
      html`<div class="agency-wide">${input('name', 'Exact page name', name, 'text', limit(140, true))}</div>`,
      area('bio', 'Public description / optional', '', limit(1200)),
      selectField('sceneId', 'Scene', [['', 'Not set'], ...scenes.map(({ id, name }) => [id, name] as const)]),
      kind === 'partner' && selectField('partnerType', 'Partner type', Object.entries(newPartnerTypes), 'other'),
      kind === 'artist' && [
        input(
          'hometown',
          'Home location / MV or state abbreviation',
          '',
          'text',
          html`pattern=" *[A-Za-z]{2} *" title="Enter MV for Morvane, or the two letters of a state."`,
        ),
        input('genres', 'Genres / comma separated / optional', '', 'text', limit(300)),
      ],
      area('publicLinks', 'Official https links / one per line / optional', '', limit(10_000)),
    ]),
  );

/**
 * The caller decides which request types are offered: all five for an existing page, two for a new
 * one. Positions are asked for bands only. The boxes for page actions are drawn without regard to
 * the chosen type; alignClaimForm has to hide them where they do not apply.
 */
const connectionPanel = (kind: string, types: readonly [string, string][], type: string): Markup =>
  panel('Your connection', [
    formGrid([
      selectField('requestType', 'What are u requesting?', types, type, { attributes: preselected }),
      selectField('relationship', 'Relationship', Object.entries(relationships), '', { attributes: preselected }),
    ]),
    kind === 'artist' && input('positions', 'Band positions / comma separated / optional', '', 'text', limit(800)),
    actionBoxes(keysOf(pageActions)),
    hint(
      'Membership alone cannot rename the page, publish for it, remove members or transfer ownership. Ownership always needs a separate accepted offer.',
    ),
    associationSelect,
  ]);

/**
 * Nothing in it depends on the page or the kind, so it is built once and used in both forms.
 */
const evidencePanel = panel(
  'Private evidence',
  [
    area('statement', 'Your connection, requested change, or reason', '', html`${limit(2000, true)} rows="4"`),
    area('evidenceLinks', 'Supporting https links / up to 5 / optional', '', limit(10_000)),
  ],
  {
    line: 'Only u and authorized K.X reviewers can read this. A short explanation and an official link are usually enough; don’t include passwords, identity documents or unrelated private messages.',
  },
);

/**
 * The form that updates a request in claim-receipt.ts ends with the same two buttons, so a change
 * here shows in both places.
 */
export const draftOrSubmit = [choice('save', 'Save draft'), choice('submit', 'Submit for review', { kind: 'primary' })];

/** `asked` is the id in the address. If that page was merged into another, the form keeps its typing. */
const claimForm = (panels: Value, kind: string, id = '', identity: number | '' = '', asked = ''): Markup =>
  formFrame({
    body: [
      panels,
      evidencePanel,
      hint(
        'Destination: K.X administrator review. No page access is active until the applicable approval and acceptance are complete.',
      ),
    ],
    actions: draftOrSubmit,
    attributes: html`data-page-claim data-key="claim ${kind} ${asked}" data-kind="${kind}" data-id="${id}" data-identity="${identity}"`,
  });

/**
 * The id and the identity revision come from the page that was loaded, and only the key uses the
 * id from the address. If the address asks for "a1" and the loaded artist page is "b2", the key is
 * "claim artist a1" while data-id is "b2".
 */
export const connectionRequest = (page: PageIdentity['page'], type: string, asked: string): Markup =>
  frame(
    [
      navigation,
      deskHead({ title: 'Request a Connection' }),
      identityCard(page),
      claimForm(
        connectionPanel(page.kind, Object.entries(claimTypes), type),
        page.kind,
        page.id,
        page.identityRevision,
        asked,
      ),
    ],
    'form',
  );

/**
 * At most six matches are repeated here, in an open fold; without matches there is no fold. The
 * types are cut by position: the first two keys of claimTypes are "represent" and "member", so
 * reordering that table changes what a new page offers. The form gets no id, no identity revision
 * and no asked id, so its key depends on the kind alone and stays the same when the name differs.
 */
export const newPageRequest = ({ items, scenes }: PageMatches, kind: string, name: string, type: string): Markup =>
  frame(
    [
      navigation,
      deskHead({
        title: 'Request a New Page',
        line: 'New pages stay unpublished until an administrator reviews the page and your connection.',
      }),
      items.length > 0 &&
        fold('Check possible matches before creating', matchCards(items.slice(0, 6), 'Use this existing page'), {
          open: true,
        }),
      claimForm(
        [identityPanel(kind, name, scenes), connectionPanel(kind, Object.entries(claimTypes).slice(0, 2), type)],
        kind,
      ),
    ],
    'form',
  );

/** Offers page actions only with the types of request that can grant them. */
export const alignClaimForm = (type: HTMLSelectElement): void => {
  // The cast assumes that the select is in a form with an element of class pg-actions. Without
  // one, the next line throws.
  const boxes = type.form?.querySelector('.pg-actions') as HTMLFieldSetElement;
  boxes.hidden = !asksForActions(type.value);
  // Hiding alone would still send the ticked boxes. A disabled fieldset leaves its controls out of
  // the submission, and the ticks survive if the type is changed back. For "correction" both
  // properties become true, for "member" both false.
  boxes.disabled = boxes.hidden;
};
