/** The Discord channel of a show: its link, and whether somebody has checked the access by hand. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { ChannelHandoff } from '../../../site/records/interop-records.ts';
import { workOn } from '../../production/productions.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { type Call, checkRevision, type Env, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';

/**
 * A row belongs to a show and carries a revision, which the routes use as the version of the link.
 */
export const stores = () => ({
  showChannels: new Map<string, ShowRow & { entry: NonNullable<ChannelHandoff['entry']> }>(),
});

/**
 * For each intent: the status that is saved, the words for the audit, and the effect shown in the
 * preview. The order matters, as the route takes them by position.
 */
const intents = {
  save: [
    'Link saved; access not checked',
    'recorded',
    'The link is kept for this show’s editors. Nobody gains access.',
  ],
  confirm: ['Access checked by hand', 'confirmed access to', 'Your check is recorded. Discord still controls access.'],
  remove: ['', 'removed the link to', 'K.X forgets the link. The channel and its members stay in Discord.'],
} as const;

/**
 * Accepts two numeric ids of up to 24 digits, with or without a slash at the end. The text is
 * returned as sent, so the two spellings count as different links when a confirmation is compared.
 */
const addressFrom = (sent: unknown): string =>
  /^https:\/\/discord\.com\/channels\/\d{1,24}\/\d{1,24}\/?$/.test(text(sent))
    ? text(sent)
    : refuse(
        400,
        'Enter the link of an existing channel, like https://discord.com/channels/123/456. An invitation is not one.',
      );

/**
 * Both routes start here, so reading the link asks for `edit` just as changing it does. A show
 * without a row has version 0.
 */
const channelAt = (call: Call) => {
  const { town, show } = workOn(call, 'edit');
  const [row] = rowsOn(town.showChannels, show.id);
  return { town, show, row, version: row?.revision ?? 0 };
};

export const routes = new Hono<Env>()
  .get('/integration-tools/discord/:id', (call) => {
    const { show, row, version } = channelAt(call);
    const notice = 'Only the link is kept here. K.X does not read the channel, and cannot let anybody in.';
    return call.json({
      show: show.title,
      notice,
      version,
      ...(row && { entry: row.entry }),
    } satisfies ChannelHandoff);
  })
  .post('/integration-tools/discord/:id', async (call) => {
    const { town, show, row, version } = channelAt(call);
    const answer = await twoSteps(call, (sent: Sent) => {
      checkRevision(sent.version, version, 'This channel link changed since you opened it.');
      // Depends on the saved address and not on the row: after a removal the row is still there
      // with an empty address, and saving is the one choice left.
      const intent = oneOf(
        row?.entry.url ? ['save', 'confirm', 'remove'] : ['save'],
        sent.intent,
        'Save a link first.',
      );
      const url = intent === 'remove' ? '' : addressFrom(sent.url);
      const reason = text(sent.reason, 1000) || refuse(400, 'Enter the context or the evidence for this change.');
      // A confirmation speaks about the link that is already saved. Without this check it could
      // bring in a new address and mark it as checked at once.
      if (intent === 'confirm' && url !== row?.entry.url)
        refuse(400, 'Save the new link before you confirm its access.');
      if (intent === 'confirm' && sent.accessChecked !== true)
        refuse(400, 'Check the access in Discord, then tick the box.');
      const [status, did, effect] = intents[intent];
      const entry = { status, url };
      const object = { id: show.id, name: show.title, href: path`#/work/exports/discord/${show.id}` };
      return {
        revision: version,
        preview: { effect, entry },
        // The row is written here and not while the preview is made. A removal also saves a row,
        // with an empty status and address, so the show keeps its row and revision.
        apply: () => ({ version: saveRow(town.showChannels, show.id, row, { entry }).revision }),
        audit: {
          action: `integration.channel_${intent}`,
          did: `${did} the channel of “${show.title}”`,
          object,
          reason,
        },
      };
    });
    return call.json(answer);
  });

/**
 * Starts with an unchecked link, so that confirming and removing can be tried at once.
 */
export const seed = (town: Town): void => {
  const entry = { status: intents.save[0], url: 'https://discord.com/channels/1000/2000' };
  saveRow(town.showChannels, 'rust-carnival', undefined, { entry });
};
