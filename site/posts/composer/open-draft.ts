/** The draft in the composer: saving it, previewing the saved version, and publishing exactly that. */
import { mayBeDone, messageOf, path, statusOf } from '../../kit/answers.ts';
import { valuesIn } from '../../kit/forms/form-values.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { readPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { formSaved, hasTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { fileId } from '../../kit/sync/request-ids.ts';
import type { MediaItem, PhotoCredit } from '../../records/media-records.ts';
import type { PhotoView } from '../../records/photo-records.ts';
import type { CommunityPost, DraftFields, PostDraft, PublishedDraft } from '../../records/post-records.ts';
import type { ActingIdentity } from '../../records/session-records.ts';
import { photoFields, previewCard, showAudience } from './composer-markup.ts';

/** A draft that may not have been saved yet. */
export type Draft = Omit<PostDraft, 'fields'> & { fields: Partial<DraftFields> };

const isPhotoConflict = (failure: unknown): boolean =>
  statusOf(failure) === 409 && /photo details changed/i.test(messageOf(failure));

export const openDraft = (
  { api, state }: Pick<ScreenHelpers, 'api' | 'state'>,
  form: HTMLFormElement,
  start: Draft,
  identities: readonly ActingIdentity[],
) => {
  let route = path`/post-drafts/${start.id}`;
  let { revision } = start;
  let { editId = '', postRevision = 0 } = start.fields;
  /** The id of the post, if the draft turned out to be published already. */
  let published = '';
  /** The fields that the server has for `revision`, once this composer has sent them. */
  let saved: DraftFields | undefined;

  const part = (hook: string) => form.querySelector(hook) as HTMLElement;
  const say = (words: string): void => part('[data-publish-state]').replaceChildren(words);
  const chosenFile = () => (form.elements.namedItem('postImageFile') as HTMLInputElement).files?.[0];

  /** Uploads the photo and resets its fields, so that no checkbox stays ticked and a retry does not upload it again. */
  const upload = async (file: File): Promise<void> => {
    say('Uploading photo…');
    try {
      const credit = String(new FormData(form).get('credit') ?? '');
      const media = await imageUpload(api, file, credit, '', fileId(form, file));
      if (!media) throw new Error('This file is empty.');
      if (chosenFile() === file) fill(part('[data-post-photo]'), photoFields({ mediaId: media.id }));
      // The photo was uploaded, but the draft with it is not saved yet.
      part('[name="mediaId"]').dispatchEvent(new Event('input', { bubbles: true }));
    } catch (failure) {
      throw new Error(`Photo upload failed. Your text and selected file are still here. ${messageOf(failure)}`);
    } finally {
      say('');
    }
  };

  const read = (): DraftFields => {
    const data = new FormData(form);
    const sent = (name: string) => String(data.get(name) ?? '');
    const publisher = sent('publisher');
    return {
      publisher,
      contentType: sent('contentType') as DraftFields['contentType'],
      sceneId: sent('sceneId'),
      audience: publisher === 'person' ? (sent('audience') as DraftFields['audience']) : 'everyone',
      body: sent('body'),
      mediaId: data.has('removePostImage') ? '' : sent('mediaId'),
      mediaRevision: Number(sent('mediaRevision')),
      ...readPhotoCredits(data, '', { ...state.catalogue, ...state.photoCredits }),
      editId,
      postRevision,
    };
  };

  /**
   * After a lost answer, publishing again returns the same post. Changes made since then become an edit of that post.
   */
  const goOnAsEdit = async (publishedRevision: number): Promise<void> => {
    const { id: post } = await api<PublishedDraft>(`${route}/publish`, 'POST', { revision: publishedRevision });
    const { revision: newest = 0 } = await api<CommunityPost>(path`/posts/${post}`);
    route = path`/post-drafts/${crypto.randomUUID()}`;
    [editId, postRevision, revision, saved, published] = [post, newest, 0, undefined, post];
  };

  /** After a conflict, bases the next save on the server's version. Nothing is published without being shown. */
  const catchUp = async (failure: unknown): Promise<never> => {
    if (statusOf(failure) !== 409 || isPhotoConflict(failure)) throw failure;
    const [draft, post] = await Promise.all([
      api<PostDraft>(route).catch((reason) =>
        statusOf(reason) === 404 ? { revision: 0, state: 'draft' as const } : undefined,
      ),
      // Only after a refused publication does the member know about a newer version of the post.
      editId && isPreviewed() ? api<CommunityPost>(path`/posts/${editId}`).catch(() => undefined) : undefined,
    ]);
    if (draft?.state === 'published') await goOnAsEdit(draft.revision).catch(() => {});
    if (published) throw failure;
    const newest = [draft?.revision ?? revision, post?.revision ?? postRevision] as const;
    if (newest[0] !== revision || newest[1] !== postRevision) saved = undefined;
    [revision, postRevision] = newest;
    throw failure;
  };

  const save = async (): Promise<DraftFields> => {
    say('');
    for (let file = chosenFile(); file; file = chosenFile()) await upload(file);
    const fields = read();
    const values = valuesIn(form);
    ({ revision } = await api<Pick<PostDraft, 'revision'>>(route, 'PUT', { revision, fields }).catch(catchUp));
    saved = fields;
    formSaved(form, values);
    say(hasTyping(form) ? 'Your latest changes are not saved yet' : 'Private draft saved · not published');
    return fields;
  };

  const isPreviewed = (): boolean => !part('[data-post-preview]').hidden;

  const turnTo = (preview: boolean): void => {
    for (const element of form.querySelectorAll<HTMLElement>('[data-post-mode]'))
      element.hidden = (element.dataset.postMode === 'preview') !== preview;
    const heading = part(`${preview ? '[data-post-preview]' : '[data-composer-edit]'} h3`);
    heading.scrollIntoView({ block: 'nearest' });
    heading.focus({ preventScroll: true });
  };

  const presentPhoto = async (id: string): Promise<Partial<PhotoCredit> & { revision?: number | undefined }> => {
    try {
      const { credits, revision } = await api<MediaItem>(path`/media-library/${id}`);
      return { ...credits, revision };
    } catch (failure) {
      if (statusOf(failure) !== 404) throw failure;
      return (await api<PhotoView>(path`/photos/${id}/view`)).photo;
    }
  };

  return {
    form,
    save,

    async preview(): Promise<void> {
      let fields = await save();
      // Text typed during the save must be in the preview too.
      while (chosenFile() || JSON.stringify(read()) !== JSON.stringify(fields)) fields = await save();
      fill(part('[data-preview-card]'), previewCard(fields, identities));
      part('[data-preview-note]').hidden = false;
      turnTo(true);
    },

    edit: () => turnTo(false),

    edited(): void {
      showAudience(form);
      if (hasTyping(form)) say('');
    },

    async publish(): Promise<PublishedDraft> {
      if (!isPreviewed() || !saved) throw new Error('Preview your saved draft before publishing.');
      const published = await api<PublishedDraft>(`${route}/publish`, 'POST', { revision }).catch((failure) => {
        if (mayBeDone(failure)) {
          say('This may be published already.');
          part('[data-preview-note]').hidden = true;
        }
        return catchUp(failure);
      });
      formSaved(form);
      return published;
    },

    publishedAs: (): string => published,

    offersPhotoReload: (failure: unknown): boolean => isPhotoConflict(failure) && Boolean(saved?.mediaId),

    /** The last saved draft, with the photo's present credits. */
    async withPresentPhoto(): Promise<Draft> {
      const photo = await presentPhoto(saved?.mediaId ?? '');
      const { band = '', bandId = '', venue = '', venueId = '', credit = '', photographerId = '' } = photo;
      const { noBand = false, genres = [], revision: mediaRevision = 0 } = photo;
      const credits = { band, bandId, venue, venueId, credit, photographerId, noBand, genres };
      return { id: start.id, revision, fields: { ...saved, ...credits, mediaRevision } };
    },
  };
};

export type OpenDraft = ReturnType<typeof openDraft>;
