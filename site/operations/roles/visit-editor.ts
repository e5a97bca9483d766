/** The instructions that production shares with one artist for their visit. */
import { path } from '../../kit/answers.ts';
import { area, checked, consent, options } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, fold, hint, panel, wide } from '../../kit/parts.ts';
import type { ShowCoordinationView, VisitInstructionsEditor } from '../../records/role-records.ts';
import { roleForm } from './role-markup.ts';

/**
 * Draws nothing while the revision is 0 or there is no packet, which is the case before anything
 * is shared. Otherwise it shows the shared text apart from the fields, so it can still be compared
 * while they are being edited.
 */
const current = ({ revision, packet }: VisitInstructionsEditor): Value => {
  if (!revision || !packet) return undefined;
  return fold(
    `Currently shared version ${revision}`,
    [
      asTyped(packet.reportTo || 'No reporting contact'),
      asTyped(packet.loadInNote),
      asTyped(packet.travelNotes),
      packet.resources.map(({ label, url }) => asTyped(`${label} / ${url}`)),
    ],
    { attributes: html`data-role-current-packet` },
  );
};

/**
 * Edits the packet of one artist at a time, the one in `editor`. The other artists of the show are
 * reached through the select, whose option values are whole addresses and not ids.
 */
export const visitEditor = (
  show: string,
  { artists = [] }: ShowCoordinationView,
  editor: VisitInstructionsEditor,
): Markup => {
  // Both revisions travel with the form in `about`, beside `artistId`, so a submission names the
  // artist and the state that the page was drawn from.
  const { artistId, revision, projectRevision, packet } = editor;
  // Used for the options and for the selected value alike. The two must be built the same way, or
  // the current artist would not be found among the options.
  const hrefOf = (artist: string) => path`#/work/roles/show/${show}?artistId=${artist}`;
  const field = (name: string, label: string, value: string | undefined, longest: number) =>
    area(name, label, value, html`maxlength="${longest}" rows="2"`);
  // One resource per line as `label | url`, the same format that the field's label asks for.
  // Without a packet this is undefined, and the field starts without a value.
  const links = packet?.resources.map(({ label, url }) => `${label} | ${url}`).join('\n');
  return panel(
    'Share approved visit instructions',
    [
      current(editor),
      hint(
        'Only these fields go to this artist’s approved team and delegates. Show times remain linked to the original run of show.',
      ),
      html`<label>Artist on this show<select data-section-choice data-role-artist>${options(
        artists.map(({ id, name }) => [hrefOf(id), name]),
        hrefOf(artistId),
      )}</select></label>`,
      roleForm('visit', {
        target: path`show/${show}`,
        about: { artistId, revision, projectRevision },
        button: 'Share this artist packet',
        fields: [
          field('reportTo', 'Approved reporting contact / method', packet?.reportTo, 1000),
          field('loadInNote', 'Load-in instructions / times stay in the show schedule', packet?.loadInNote, 1800),
          field('travelNotes', 'Approved travel / arrival instructions', packet?.travelNotes, 3000),
          field('resources', 'Approved resource links / one label | HTTPS URL per line', links, 12_000),
          wide(checked('withdraw', 'Withdraw these shared instructions')),
          area(
            'reason',
            'Why these details are being shared or withdrawn',
            '',
            html`required maxlength="1000" rows="2"`,
          ),
          consent(
            'confirm',
            'I approve sharing these exact contacts, instructions and resources with this artist’s approved team/delegates.',
          ),
        ],
      }),
    ],
    { className: 'role-visit' },
  );
};
