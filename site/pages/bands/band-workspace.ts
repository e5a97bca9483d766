/** A band's private workspace and its inquiry page: what they load, and how their forms are saved. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { fileData } from '../../kit/forms/files.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { presentForm, textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pageOf } from '../../kit/parts/pager.ts';
import { linkButton, panel } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { rememberPhotos } from '../../posts/shared/photo-cache.ts';
import type { BandInquiryList, BandKit, BandWorkspace } from '../../records/band-records.ts';
import type { BandTags } from '../../records/show-repost-records.ts';
import { advanceTab } from './advance-tab.ts';
import { bandNotificationsMarkup } from './band-tags.ts';
import { inquiriesPanel, inquiryPage } from './inquiries.ts';
import { pageTab } from './page-tab.ts';
import { type ArtistFormKind, workspaceFrame } from './workspace-frame.ts';

/**
 * Loads the tabs of a band's workspace and the page for inquiries, and sends the forms on them. A
 * form names its kind in `data-artist-form`; `send` looks that kind up in `requests`, which turns
 * the form's attributes and typed values into a route and a body. After a save or a conflict the
 * page is redrawn through `keepingFiles`, so that documents chosen in other forms survive. A tab's
 * frame and content share one request for the workspace.
 */
type Request = [route: string, body: object];

/**
 * Uploading and sharing go to the same address; the `action` in the body tells them apart.
 */
const documentPath = ({ id = '', kind = '' }: DOMStringMap): string => path`/bands/${id}/documents/${kind}`;

/**
 * The record type demands an entry for each kind of form, so a new kind does not compile until its
 * request is written here. Attributes are text: the advance and inquiry replies turn `revision`
 * into a number, while the document requests pass it on as it is.
 */
const requests: Record<ArtistFormKind, (on: DOMStringMap, data: FormData, id: string) => Request | Promise<Request>> = {
  async document(on, data) {
    const file = data.get('file') as File;
    // Base64 makes the content about a third larger, so a file of 3 MB becomes some 4 MB of text
    // in the body.
    const base64 = await fileData(file, { megabytes: 4, refusal: 'Choose a PDF or image up to 4 MB.' });
    return [documentPath(on), { action: 'upload', revision: on.revision, name: file.name, base64 }];
  },
  'share-document': (on, data) => [
    documentPath(on),
    { action: 'share', revision: on.revision, showIds: data.getAll('showIds') },
  ],
  'advance-answer': ({ id = '', revision }, data) => [
    path`/artist-advances/request/${id}`,
    { revision: Number(revision), status: 'submitted', response: data.get('response') },
  ],
  // Every field of the form is sent under its own name, so a field added to the inquiry form
  // arrives without a change here. `requestId` comes after the spread and cannot be replaced by a
  // field of that name.
  inquiry: ({ id = '' }, data, requestId) => [path`/bands/${id}/inquiries`, { ...Object.fromEntries(data), requestId }],
  'inquiry-reply': ({ id = '', inquiry = '', revision }, data) => [
    path`/bands/${id}/inquiries/${inquiry}`,
    { ...textsOf(data, 'status', 'reply'), revision: Number(revision) },
  ],
};

const fileFieldOf = (form: HTMLFormElement) => form.querySelector<HTMLInputElement>('[type=file]');

/** A redraw keeps typing by itself, but not a chosen document that is not saved yet: this keeps it. */
const keepingFiles = async <Result>(draw: () => Promise<Result>, saved?: HTMLFormElement): Promise<Result> => {
  // Collected before drawing, because the redraw may replace these forms. The saved form is left
  // out: its document has been sent and must not be chosen again.
  const others = [...document.querySelectorAll<HTMLFormElement>('[data-artist-form]')].filter((form) => form !== saved);
  const result = await draw();
  for (const form of others) {
    // A form that was taken out of the page still holds its chosen files, so they can be read here
    // and handed to the form that now stands in its place.
    const files = fileFieldOf(form)?.files;
    const field = fileFieldOf(presentForm(form));
    if (!field || !files?.length) continue;
    field.files = files;
    // Setting `files` from code raises no event. This one tells the listeners about the choice,
    // and it bubbles for those that sit on an outer element.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  return result;
};

export type BandWorkspaceScreen = ReturnType<typeof createBandWorkspace>;

export const createBandWorkspace = (shell: ScreenHelpers) => {
  const { api, state } = shell;

  const taggedPosts = async (band: string): Promise<Markup> => {
    const tags = await api<BandTags>(path`/bands/${band}/tag-notifications`);
    // The photos are stored before the markup is made. A tag without a photo gives an empty list,
    // which `flatMap` drops.
    rememberPhotos(
      state,
      tags.items.flatMap(({ photo }) => photo ?? []),
    );
    return bandNotificationsMarkup(tags, band);
  };

  // The tabs that can do without the workspace return before `loading` is awaited, so their own
  // requests do not queue behind it.
  const contentOf = async (id: string, tab: string, hash: string, loading: Promise<BandWorkspace>): Promise<Value> => {
    if (tab === 'rehearsals') return shell.screen('rehearsals').call('page', id);
    if (tab === 'booking') {
      const list = await api<BandInquiryList>(path`/bands/${id}/inquiries?page=${pageOf(hash)}`);
      return inquiriesPanel(id, list, path`#/band-workspace/${id}/booking`);
    }
    if (tab === 'team')
      return panel('Membership & permissions', [
        html`<p>Membership, editing, publishing and ownership stay separate.</p>`,
        linkButton(path`#/team/artist/${id}`, 'Open full team settings'),
      ]);
    const workspace = await loading;
    if (tab === 'advance') return advanceTab(workspace);
    // The tagged posts are requested just for an editor on the page tab. An unknown tab name ends
    // here as well and gets the page tab without them.
    return [pageTab(workspace), tab === 'page' && workspace.canEdit && (await taggedPosts(id))];
  };

  const form: Sending<unknown> = {
    async send({ dataset }, data, requestId) {
      // The cast checks nothing, so the form must carry a kind that `requests` knows.
      const [route, body] = await requests[dataset.artistForm as ArtistFormKind](dataset, data, requestId);
      return api(route, 'POST', body);
    },
    // The redraw brings in the newest version, and chosen documents are kept. If nothing was
    // drawn, the error says that the form still shows the older state.
    async onConflict() {
      const isDrawn = await keepingFiles(() => shell.render({ again: 'saved' }));
      if (!isDrawn) throw new Error('The newest version could not be read.');
    },
    // When the member has already moved on, the message is enough, and the page they are on now is
    // not redrawn.
    saved(_, form) {
      const isInquiry = form.dataset.artistForm === 'inquiry';
      const message = isInquiry ? 'Inquiry sent privately to the band’s authorized contacts.' : 'Saved.';
      if (!form.isConnected) return shell.toast(message);
      return keepingFiles(() => drawAfterWrite(shell, { message, session: true }), form);
    },
  };

  return {
    form,

    async workspace({ params, hash }: Visit<{ band: string; tab?: string }>): Promise<Markup> {
      const { band, tab = 'page' } = params;
      const loading = api<BandWorkspace>(path`/bands/${band}/workspace`);
      const content = contentOf(band, tab, hash, loading);
      // If the workspace itself is refused, that error is shown instead of this one.
      content.catch(() => {});
      // The workspace is awaited first, so its refusal is what the visitor sees even if the
      // content has failed too.
      return workspaceFrame(await loading, tab, await content);
    },

    async inquiry({ params, hash, query }: Visit<{ band: string; purpose?: string }>): Promise<Markup> {
      const { band, purpose = 'booking' } = params;
      // Without a `page` in the address the list is requested without a page number. The kit and
      // the list load together.
      const [kit, list] = await Promise.all([
        api<BandKit>(path`/bands/${band}/kit`),
        api<BandInquiryList>(path`/bands/${band}/inquiries` + (query.has('page') ? `?page=${pageOf(hash)}` : '')),
      ]);
      return inquiryPage(kit, list, purpose);
    },
  };
};
