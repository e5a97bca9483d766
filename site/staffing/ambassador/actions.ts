/** The path and request body of each form in the ambassador workspace. A form's path is its action. */
import { path } from '../../kit/answers.ts';
import { fileData } from '../../kit/forms/files.ts';
import { type Conversion, list, type PathRule, type Post, ticked } from '../../kit/forms/path-form.ts';
import { labelledLinks, typedLinks, writtenLinks } from '../../kit/forms/typed-lists.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import { checkImageAdded } from '../shared/chosen-image.ts';

export const base = '/workspace/ambassador';

/**
 * Browsers leave unticked boxes out of form data, so these names need the ticked conversion. A new
 * checkbox in one of these forms has to be added here to get it.
 */
const boxes = ['confirm', 'permitted', 'approvedFacts', 'plusOne', 'guestNameRequired', 'publicAdvocacy'];

/**
 * The form's data-amb-id is the application's id here, but the offer's id in the 'request' rule
 * below.
 */
const application = ({ form }: Post): string => base + path`/application/${form.dataset.ambId ?? ''}`;

const assets: Conversion = (name, { body }) =>
  labelledLinks(String(body[name] ?? ''), 'Use name/version | URL for each approved asset.').map(({ label, url }) => ({
    name: label,
    url,
  }));

/** A draft may hold a link that is half written. */
const links: Conversion = (name, { body, data }) =>
  (data.has('draft') ? writtenLinks : typedLinks)(String(body[name] ?? ''));

/**
 * A file input left empty still yields a File, with size 0, which is turned into null here. The
 * name and the encoded content are then added to the request body.
 */
const addImage = async ({ data, body }: Post): Promise<void> => {
  const file = data.get('image') as File;
  const refusal = 'Choose a permitted image up to 4 MB.';
  Object.assign(body, { name: file.name, base64: await fileData(file.size ? file : null, { megabytes: 4, refusal }) });
};

export const actionRules: readonly PathRule[] = [
  {
    fields: {
      ...Object.fromEntries(boxes.map((name) => [name, ticked])),
      action: (_, post) => post.path,
      // Data attributes are text, so the revision is turned back into a number.
      revision: (_, { form }) => Number(form.dataset.ambRevision),
    },
    to: application,
    message: 'Saved. Current access and deliverable status are shown below.',
  },
  {
    when: 'create',
    fields: { invitees: list, assets, deadline: (name, { data }) => instantOf(data, name) },
    // A new offer has no id yet, so the request goes to the base path without one.
    to: () => base,
    message: 'Offer published. No entry has been granted.',
    next: (_, { id }) => path`#/work/ambassador/offer/${String(id)}`,
    listedIn: ['Review access & work', '#/work/ambassador?view=review'],
  },
  {
    when: 'request',
    to: ({ form }) => base + path`/offer/${form.dataset.ambId ?? ''}`,
    message: 'Access requested. Waiting for human review.',
  },
  {
    when: 'submit',
    fields: { links, submit: (_, { data }) => !data.has('draft'), draft: () => undefined },
    // Reads the submit value set by the field conversion above, so it depends on the fields being
    // converted first. Drafts skip the image check.
    convert: ({ form, body }) => body.submit && checkImageAdded(form),
    // The draft button's name in the form data makes submit false, which selects this message.
    message: ({ body }) => (body.submit ? undefined : 'Private draft saved.'),
  },
  { when: 'attachment', convert: addImage, to: (post) => `${application(post)}/attachment` },
  { when: 'remove_file', to: (post) => `${application(post)}/remove_file` },
];
