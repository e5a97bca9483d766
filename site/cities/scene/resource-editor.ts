/** The maintenance page of a scene resource. */

import { area, checked, input, required } from '../../kit/forms/form-controls.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { labelledLinks } from '../../kit/forms/typed-lists.ts';
import { html } from '../../kit/markup.ts';
import {
  actionBar,
  asTyped,
  fold,
  foldList,
  formFrame,
  formGrid,
  panel,
  shortFields,
  split,
  stack,
  wide,
} from '../../kit/parts.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { ResourceSave, SceneResourceEdit } from '../../records/scene-listing-records.ts';
import { pacificTime } from '../../staff/shared/staff-words.ts';
import { choiceLists, chosenIn, type Editor, intentButton } from './editor-parts.ts';
import { pageHead } from './page-head.ts';

/**
 * Builds the maintenance form of a scene resource, turns the submitted form back into a record,
 * and words the preview of that save. The three steps meet in one object that the scene editor
 * calls: page draws the fields from the loaded edit, body lays the form data over that same edit,
 * and review describes the entry in the preview. Field names hold them together, so a field
 * renamed here must also be renamed in body and, where it has a pattern, in refusals. Nothing is
 * remembered between calls.
 */
const fields = ({ entry, options }: SceneResourceEdit, chosen?: FormData) => {
  const editorial = entry.editorial ?? {};
  // The loaded entry can lack editorial or resource. The empty objects let the fields below start
  // out blank instead of failing on a missing parent.
  const resource = editorial.resource ?? {};
  // The form data is passed when an open form is drawn again, and is undefined at the first
  // drawing. It reaches the choice lists alone; the text fields below take their values from the
  // record.
  const { one, many } = choiceLists(chosen);
  // Writes one source per line, in the form that labelledLinks reads back in body. A source
  // labelled Zine becomes "Zine | " followed by its URL, and one without a label becomes the bare
  // URL. Changing the separator here means changing the reading side too.
  const sources = resource.sources?.map(({ label, url }) => (label ? `${label} | ${url}` : url)).join('\n');
  // The change reason and the consent box are drawn without a stored value, unlike the fields
  // before them, so neither is filled in from an earlier save.
  return [
    panel(
      'Public guidance',
      formGrid([
        wide(input('title', 'Title', entry.title, 'text', required)),
        shortFields(
          [
            one('kind', 'Format', options.kinds, editorial.kind),
            one('topic', 'Topic', options.topics, resource.topic),
            one('sceneId', 'Scene', options.scenes, entry.sceneId, required),
          ],
          { columns: 3 },
        ),
        area('body', 'Guidance / credited story', entry.body, html`rows="8" required`),
      ]),
      { level: 3 },
    ),
    panel(
      'Credits & maintenance',
      formGrid([
        input('credit', 'Contributor credit / public', entry.credit, 'text', required),
        input('curatorCredit', 'Editorial credit / public', editorial.curatorCredit, 'text', required),
        wide(input('criteria', 'Purpose / review context / public', editorial.criteria, 'text', required)),
        one(
          'resourceOwnerId',
          'Responsible editor / private assignment',
          [['', 'Choose responsible editor'], ...options.owners],
          entry.resourceOwnerId,
        ),
        input('ownerCredit', 'Maintainer credit / public', resource.ownerCredit, 'text', required),
        shortFields([
          input('reviewedAt', 'Last reviewed', resource.reviewedAt, 'date', required),
          input('reviewBy', 'Next review', resource.reviewBy, 'date'),
        ]),
      ]),
      { level: 3 },
    ),
    panel(
      'Sources & related pages',
      [
        area('sources', 'Source links — one label | https URL per line', sources, html`rows="3" required`),
        many('artistIds', 'Related artists', options.artists, resource.artistIds),
        many('venueIds', 'Related venues / public guide facts only', options.venues, resource.venueIds),
        many('eventIds', 'Related shows', options.events, editorial.eventIds),
      ],
      { level: 3 },
    ),
    panel(
      '',
      [
        input('reason', 'Change reason / private history', '', 'text', html`required title="Enter a change reason."`),
        checked(
          'creditConsent',
          'I reviewed these public facts and have permission to publish these credits and source links. No private SOPs or contact information are included.',
          false,
          html`required title="Confirm that you reviewed the facts and may publish these credits and links."`,
        ),
      ],
      { level: 3 },
    ),
  ];
};

/**
 * The first matching pattern wins, so the order matters: a refusal that mentions both a change
 * reason and the title is shown at the reason field. The patterns for reason and resourceOwnerId
 * have no i flag and match lower case only, so the wording of a refusal has to fit them.
 */
export const resourceEditor: Editor<SceneResourceEdit, ResourceSave> = {
  refusals: {
    reason: /change reason/,
    title: /title/i,
    reviewedAt: /last review/i,
    reviewBy: /next review/i,
    resourceOwnerId: /responsible editor/,
    sources: /source/i,
  },

  page(edit, place, chosen) {
    const title = edit.id === 'new' ? 'Create a resource' : edit.entry.title;
    const history = edit.history.map(({ action, at, reason }) =>
      fold(`${capitalised(action)} · ${pacificTime(at)}`, asTyped(reason)),
    );
    // With novalidate, the browser doesn't hold back a form whose required fields are empty, so an
    // incomplete private save can still be sent. The required marks keep their use: such fields
    // still match :invalid, which sayAtFields looks for after a refused publication. A record with
    // the id 'new' gets no withdrawal button.
    const form = formFrame({
      body: fields(edit, chosen),
      bar: actionBar([
        intentButton('save', 'Review private save'),
        intentButton('review', 'Request review'),
        intentButton('publish', 'Preview publication', 'primary'),
        edit.id !== 'new' && intentButton('archive', 'Preview withdrawal', 'danger'),
      ]),
      attributes: html`data-sr-form="resource" data-key="resource ${edit.id}" novalidate`,
    });
    const recorded = panel('Recorded history', foldList(history, { empty: 'No saved history yet.' }), { level: 3 });
    return html`${pageHead(place, { title, line: edit.notice, back: 'Back to resource maintenance' })}
      ${liveLine()}
      ${split(form, recorded)}`;
  },

  // Lays the form over the loaded record at three levels: entry, editorial and resource. Each
  // level spreads the loaded object first, so properties without a field in the form survive the
  // save, and the form's values win where both exist. Leaving out an inner spread would drop those
  // properties, because the new object replaces the old one whole. The version comes from the
  // loaded edit, so it belongs to the same record that the values were laid over.
  body: ({ version, entry }, data) => ({
    ...textsOf(data, 'intent', 'reason'),
    version,
    creditConsent: data.has('creditConsent'),
    entry: {
      ...entry,
      ...textsOf(data, 'title', 'body', 'credit', 'sceneId', 'resourceOwnerId'),
      editorial: {
        ...entry.editorial,
        ...textsOf(data, 'kind', 'curatorCredit', 'criteria'),
        eventIds: chosenIn(data, 'eventIds'),
        resource: {
          ...entry.editorial?.resource,
          ...textsOf(data, 'topic', 'ownerCredit', 'reviewedAt', 'reviewBy'),
          artistIds: chosenIn(data, 'artistIds'),
          venueIds: chosenIn(data, 'venueIds'),
          sources: labelledLinks(textsOf(data, 'sources').sources),
        },
      },
    },
  }),

  // Describes the entry of the preview, while the loaded edit serves just to name the responsible
  // editor. The entry holds that editor's id alone, so the name is looked up among the owners, and
  // an id that isn't there reads 'Not assigned'.
  review({ entry: { body, credit, resourceOwnerId, editorial } }, { options }) {
    // Has no fallback for a missing resource, unlike the form. It relies on body, which sends
    // editorial.resource with every save, and on the preview keeping it.
    const { ownerCredit, reviewedAt, reviewBy, sources } = editorial.resource;
    const lines = [
      `Public maintainer: ${ownerCredit}`,
      `Responsible editor / private: ${options.owners.find(({ id }) => id === resourceOwnerId)?.name ?? 'Not assigned'}`,
      `Contributor: ${credit} · editorial: ${editorial.curatorCredit}`,
      `Reviewed ${recordedLabel(reviewedAt)} · next ${recordedLabel(reviewBy)}`,
      ...sources.map(({ label, url }) => `${label} / ${url}`),
    ];
    return [
      asTyped(body),
      stack(
        lines.map((line) => html`<p>${line}</p>`),
        { gap: 'tight', className: 'hint' },
      ),
    ];
  },
};
