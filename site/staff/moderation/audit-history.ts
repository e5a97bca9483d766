/** The audit history: finding what staff have done, checking that it is intact, and exporting a page of it. */
import { messageOf, path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { whileHeld } from '../../kit/forms/hold.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  cluster,
  errorLine,
  facts,
  fold,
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
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { AuditEntry, AuditExport, AuditIntegrity, AuditList } from '../../records/audit-records.ts';
import type { ModerationPreview } from '../../records/moderation-records.ts';
import { appliedFilters } from '../shared/applied-filters.ts';
import { countedTitle } from '../shared/counted-title.ts';
import { deskFilters, searchField } from '../shared/desk-filters.ts';
import { noMatches } from '../shared/no-matches.ts';
import { exactChange, refusalTexts } from './exact-change.ts';
import { shown, when } from './moderation-words.ts';

export type AuditHistory = ReturnType<typeof createAuditHistory>;

const filterWords = ({ filters, scenes }: AuditList): Value[] => {
  const { object, actor, scene, category, from, to } = filters;
  return [
    object && `Search: ${object}`,
    actor && `Actor: ${actor}`,
    scene && `Scene: ${scenes.find(({ id }) => id === scene)?.name ?? scene}`,
    category && `Category: ${category}`,
    from && `From ${dayLabel(from)}`,
    to && `Through ${dayLabel(to)}`,
  ];
};

const filterForm = (list: AuditList): Markup => {
  const { filters, scenes, total } = list;
  const { object, ...further } = filters;
  const sceneChoices = scenes.map(({ id, name }) => [id, name] as const);
  return deskFilters({
    search: searchField('object', 'Affected object / person', object),
    fields: [
      input('actor', 'Actor name or username', filters.actor),
      select('scene', 'Scene', [['', 'Any scene'], ...sceneChoices], filters.scene),
      input('category', 'Action category / e.g. access, member, moderation', filters.category),
      input('from', 'From', filters.from, 'date'),
      input('to', 'Through', filters.to, 'date'),
    ],
    chosen: Object.values(further).filter(Boolean).length,
    apply: 'Filter history',
    count: counted(total, 'recorded action'),
    attributes: html`data-md-form="audit-filters" data-list="#/admin/audit"`,
  });
};

const link = (href: string | undefined, label: string) =>
  href?.startsWith('#/') && html`<a href="${href}">${label}</a>`;

/** The day and the time of an entry: "Mar 5" and "7:00 PM PT". */
const dayAndTime = (at: string): [day: string, time: string] => {
  const whole = when(at);
  const end = whole.lastIndexOf(', ');
  return [whole.slice(0, end), whole.slice(end + 2)];
};

/** Some sentences tell their reason already. */
const isSaidIn = (sentence: string, reason: string): boolean =>
  sentence.toLowerCase().includes(reason.trim().replace(/\.$/, '').toLowerCase());

/** A member's history opens at the entry that is meant. */
const affectedRecord = ({ object: { href = '' }, at }: AuditEntry): string | undefined => {
  if (/^#\/admin\/members\/[^/?]+\/history$/.test(href)) return href + path`?entry=${at}`;
  return href.startsWith('#/') ? href : undefined;
};

/** Whoever did it is looked for down the list. */
const told = ({ sentence, actor: { name = '' } }: AuditEntry): Markup =>
  sentence.startsWith(name) ? html`<b>${name}</b>${sentence.slice(name.length)}` : html`${sentence}`;

const row = (entry: AuditEntry): Markup => {
  const { id, sentence, at, reason, actor, caseHref, technical } = entry;
  return recordRow({
    title: told(entry),
    line: !isSaidIn(sentence, reason) && reason,
    due: html`<span class="sr-only">${dayAndTime(at)[0]}, </span>${dayAndTime(at)[1]}`,
    attributes: html`data-key="${id}"`,
    more: fold('Technical references / private payloads excluded', [
      cluster([
        link(actor.href, 'Actor history'),
        link(affectedRecord(entry), 'Open affected record'),
        link(caseHref, 'Open related case'),
      ]),
      facts([
        ['Audit ID', id],
        ['Actor ID', technical.actorId],
        ['Object ID', technical.objectId],
        ['Action', technical.action],
      ]),
    ]),
  });
};

const wholeList = '#/admin/audit';

const byDay = (items: readonly AuditEntry[]): Value => {
  if (!items.length) return noMatches('No recorded actions match these filters.', wholeList);
  const days = Map.groupBy(items, ({ at }) => dayAndTime(at)[0]);
  return [...days].map(([day, entries]) =>
    section(day, recordList(entries.map(row), { className: 'md-audit' }), { level: 3, className: 'tight' }),
  );
};

const historyMarkup = (list: AuditList, hash: string): Markup => {
  const { filters, items, total, page, more } = list;
  const exported = JSON.stringify({ filters, page });
  return html`${hint('Private evidence and raw snapshots are excluded. Links still require current source permission.')}
    ${filterForm(list)}
    ${appliedFilters(filterWords(list), items.length > 0 && wholeList)}
    ${section(
      countedTitle('Recorded actions', '/', total),
      [byDay(items), pager({ hash, page, more, previous: 'Previous page', next: 'Next page' })],
      { unseen: true },
    )}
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
    ${statusLine('', { attributes: html`data-md-integrity` })}`;
};

export const createAuditHistory = (shell: ScreenHelpers) => {
  const { api } = shell;
  const review = reviewPage<object, ModerationPreview, AuditExport>(shell, {
    ...signed(api, '/admin/audit/export', 'download'),
    input: (_, data) => JSON.parse(String(data.get('shown'))),
    panel: (preview) => ({ ...exactChange(preview), confirm: 'Download this redacted page' }),
    texts: { ...refusalTexts, refused: '', done: 'Redacted audit page downloaded.' },
    done: ({ data, filename }) => saveFile(new Blob([data], { type: 'application/json' }), filename, { keptFor: 1000 }),
  });

  return {
    async page({ hash, query }: Visit): Promise<Markup> {
      const list = await api<AuditList>(`/admin/audit?${query}`);
      return shell.staffFrame('audit', stack(historyMarkup(list, hash), { attributes: html`data-moderation-desk` }));
    },
    export: review.form,
    /** It is about the whole history: a page that was filtered meanwhile says it as well. */
    async integrity(pressed: HTMLElement): Promise<void> {
      const say = (verdict: string, alert = ''): void => {
        for (const [hook, text] of Object.entries({ '[data-md-integrity]': verdict, '[data-md-error]': alert })) {
          const line = document.querySelector(hook);
          if (line) line.textContent = text;
        }
      };
      say('');
      try {
        const { integrity } = await whileHeld([pressed as HTMLButtonElement], () =>
          api<AuditIntegrity>('/admin/audit?integrity=1'),
        );
        const { state, sealed, unsealed, altered, notice } = integrity;
        say(`${shown(state)} · ${sealed} sealed · ${unsealed} older unsealed · ${altered} differences. ${notice}`);
      } catch (failure) {
        say('', messageOf(failure));
      }
    },
    stop: review.stop,
  };
};
