/** The audit history: finding what staff have done, checking that it is intact, and exporting a page of it. */
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  errorLine,
  facts,
  fold,
  formGrid,
  hint,
  recordList,
  recordRow,
  section,
  stack,
  statusLine,
} from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import type { AuditEntry, AuditExport, AuditIntegrity, AuditList } from '../../records/audit-records.ts';
import type { ModerationPreview } from '../../records/moderation-records.ts';
import { countedTitle } from '../shared/counted-title.ts';
import { exactChange, refusalTexts } from './exact-change.ts';
import { filterFrame, shown, when } from './moderation-words.ts';

/**
 * Derived from the factory, so the type follows whatever it returns.
 */
export type AuditHistory = ReturnType<typeof createAuditHistory>;

/**
 * Fills each field from the filters the server answered with, so the form shows what the list
 * below was made with. The empty first scene stands for no restriction.
 */
const filterForm = ({ filters, scenes }: AuditList): Markup => {
  const sceneChoices = scenes.map(({ id, name }) => [id, name] as const);
  const fields = [
    input('actor', 'Actor name or username', filters.actor),
    input('object', 'Affected object / person', filters.object, 'search'),
    select('scene', 'Scene', [['', 'Any scene'], ...sceneChoices], filters.scene),
    input('category', 'Action category / e.g. access, member, moderation', filters.category),
    input('from', 'From', filters.from, 'date'),
    input('to', 'Through', filters.to, 'date'),
  ];
  return filterFrame('audit-filters', '#/admin/audit', formGrid(fields, { columns: 3 }), 'Filter history');
};

/**
 * Accepts only routes within the app. An absent address, or one that does not begin with `#/`,
 * gives no link, so an entry may show fewer than three.
 */
const link = (href: string | undefined, label: string) =>
  href?.startsWith('#/') && html`<a href="${href}">${label}</a>`;

/**
 * Shows the sentence, time and reason openly and keeps the ids in a fold. The entry's id is also
 * the row's key.
 */
const row = ({ id, sentence, at, reason, actor, object, caseHref, technical }: AuditEntry): Markup =>
  recordRow({
    title: sentence,
    line: [when(at), reason],
    body: html`<div class="line-folds quiet">
      ${[
        link(actor.href, 'Actor history'),
        link(object.href, 'Open affected record'),
        link(caseHref, 'Open related case'),
      ]}
      ${fold(
        'Technical references / private payloads excluded',
        facts([
          ['Audit ID', id],
          ['Actor ID', technical.actorId],
          ['Object ID', technical.objectId],
          ['Action', technical.action],
        ]),
      )}
    </div>`,
    attributes: html`data-key="${id}"`,
  });

/**
 * Places the filters, the export form and the list on one page. The empty error and integrity
 * lines are drawn in advance because the integrity check fills them later through their data
 * hooks.
 */
const historyMarkup = (list: AuditList, hash: string): Markup => {
  const { filters, scenes, items, total, page, more } = list;
  // While the filters are folded, their values are shown beside the fold's name.
  const scene = scenes.find(({ id }) => id === filters.scene)?.name;
  // The filters and page of this list travel as the export button's value. The export therefore
  // covers the page that was drawn, even if somebody has since typed other filters without
  // applying them.
  const exported = JSON.stringify({ filters, page });
  // In the fold's summary the scene's name replaces its id, because the later key overrides the
  // one spread from the filters.
  return html`${hint('Private evidence and raw snapshots are excluded. Links still require current source permission.')}
    ${fold('Find & filter history', filterForm(list), { line: Object.values({ ...filters, scene }) })}
    <form class="stack tight" data-md-export>
      ${actions([
        button('Preview protected page export', {
          submit: true,
          small: true,
          name: 'shown',
          value: exported,
          attributes: html`data-md="export"`,
        }),
        button('Check recorded history integrity', { small: true, attributes: html`data-md="integrity"` }),
      ])}
      ${errorLine('', { attributes: html`data-md-error` })}
    </form>
    ${statusLine('', { attributes: html`data-md-integrity` })}
    ${section(countedTitle('Recorded actions', '/', total), [
      recordList(items.map(row), { empty: 'No recorded actions match these filters.' }),
      pager({ hash, page, more, previous: 'Previous page', next: 'Next page' }),
    ])}`;
};

/**
 * Joins the two tasks of the page: an export that is previewed before it is confirmed, and an
 * integrity check that only reads.
 */
export const createAuditHistory = (shell: ScreenHelpers) => {
  const { api } = shell;
  // The preview and the download share one reviewed flow. exactChange supplies the panel, and its
  // confirm label is replaced because this action downloads a page.
  const review = reviewPage<object, ModerationPreview, AuditExport>(shell, {
    ...signed(api, '/admin/audit/export', 'download'),
    // Reads back the text that historyMarkup placed in the button's value, so the two must agree
    // on its name and shape.
    input: (_, data) => JSON.parse(String(data.get('shown'))),
    panel: (preview) => ({ ...exactChange(preview), confirm: 'Download this redacted page' }),
    texts: { ...refusalTexts, refused: '', done: 'Redacted audit page downloaded.' },
    // The answer already holds the file's text and name, so no second request is needed to save
    // it.
    done: ({ data, filename }) => saveFile(new Blob([data], { type: 'application/json' }), filename, { keptFor: 1000 }),
  });

  return {
    // The visit's query goes to the server unchanged; the answer's own filters then fill the form.
    async page({ hash, query }: Visit): Promise<Markup> {
      const list = await api<AuditList>(`/admin/audit?${query}`);
      return shell.staffFrame('audit', stack(historyMarkup(list, hash), { attributes: html`data-moderation-desk` }));
    },
    export: review.form,
    /** Checks the whole history, so the result is shown even if the page was filtered in the meantime. */
    async integrity(pressed: HTMLElement): Promise<void> {
      // Writes both lines each time, so a verdict clears an old error and an error clears an old
      // verdict. The lines are looked up at each call, which finds the current ones after a
      // redraw, and a line that is gone is skipped.
      const say = (verdict: string, alert = ''): void => {
        for (const [hook, text] of Object.entries({ '[data-md-integrity]': verdict, '[data-md-error]': alert })) {
          const line = document.querySelector(hook);
          if (line) line.textContent = text;
        }
      };
      // Clears the earlier result first, so it cannot be taken for the outcome of the check that
      // is starting.
      say('');
      try {
        // The button stays disabled while the request runs, so a second press cannot start another
        // check.
        const { integrity } = await whileDisabled([pressed as HTMLButtonElement], () =>
          api<AuditIntegrity>('/admin/audit?integrity=1'),
        );
        const { state, sealed, unsealed, altered, notice } = integrity;
        // With 120 sealed, 3 unsealed and 0 altered entries the middle of the line reads "120
        // sealed · 3 older unsealed · 0 differences".
        say(`${shown(state)} · ${sealed} sealed · ${unsealed} older unsealed · ${altered} differences. ${notice}`);
      } catch (failure) {
        // A failed request leaves the verdict empty, so a check that did not finish never looks
        // like a result.
        say('', messageOf(failure));
      }
    },
    stop: review.stop,
  };
};
