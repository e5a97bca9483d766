/** What new shows are planned from: presets, the rules of the guide, and promotion schedules. */
import { Hono } from 'hono';
import { crewRoles, offsetRange, ruleFields, usualCrew } from '../../../site/production/shared/planning-defaults.ts';
import type { PromoterRules } from '../../../site/records/production-records.ts';
import type {
  PresetsView,
  PromotionTemplates,
  RulesView,
  ShowPreset,
  TemplateRow,
  TemplatesView,
} from '../../../site/records/work-page-records.ts';
import type { Account } from '../../account/people.ts';
import { body, type Call, type Env, member, oneOf, refuse, text, texts } from '../../server/http.ts';
import { administrator, holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { phasePlans } from '../guide/phase-plans.ts';
import { changeRules } from './rule-changes.ts';

/**
 * Each town starts with its own copy of these values. The key 'normal' has to stay, because
 * `createDraft` falls back to it when a request names no preset. The keys of `offsets` are phase
 * ids of the guide, and a phase without an entry has no offset of its own in the preset. A row of
 * a schedule is a title and a number of days, as `scheduleFrom` builds it.
 */
export const stores = () => ({
  showPresets: new Map<string, ShowPreset>([
    ['normal', { name: 'Normal show', roles: usualCrew, offsets: {} }],
    ['three', { name: 'Three-band bill', roles: ['door', 'sound'], offsets: {} }],
    ['night', { name: 'Night fest', roles: ['show_lead', ...usualCrew, 'video'], offsets: { final: -10 } }],
    [
      'day',
      {
        name: 'Day fest',
        roles: ['show_lead', ...usualCrew, 'video', 'vendor', 'street_team'],
        offsets: { public: -42, content: -28, final: -14 },
      },
    ],
  ]),
  promotionTemplates: {
    standard: [
      ['Announce the show', -35],
      ['Band collaboration posts', -28],
      ['Put up the flyers', -21],
      ['Post in Discord', -14],
      ['Countdown stories', -7],
      ['Final push', -1],
    ],
    short: [
      ['Announce the show', -10],
      ['Band collaboration posts', -8],
      ['Put up the flyers', -7],
      ['Post in Discord', -5],
      ['Countdown stories', -3],
      ['Final push', -1],
    ],
  } as PromotionTemplates,
});

/**
 * The pattern runs before `Number`, which would otherwise read '' as 0 and '1e3' as 1000. Whatever
 * fails it becomes NaN, and NaN fails both comparisons, so one refusal covers bad text and numbers
 * out of range. ' -7 ' gives -7, while '1.5' is refused.
 */
const wholeFrom = (value: unknown, { min, max }: typeof offsetRange, label: string): number => {
  const number = /^-?\d+$/.test(String(value).trim()) ? Number(value) : Number.NaN;
  return number >= min && number <= max ? number : refuse(400, `${label}: enter a whole number from ${min} to ${max}.`);
};

/**
 * The name is taken from the stored preset, so a save cannot rename it. Repeated roles are merged,
 * and one that is not in `crewRoles` refuses the save.
 */
const presetFrom = ({ name }: ShowPreset, sent: Record<string, unknown>): ShowPreset => ({
  name,
  roles: [...new Set(texts(sent.roles))].map((role) => oneOf(crewRoles, role, 'Choose crew roles from the list.')),
  offsets: Object.fromEntries(
    phasePlans.flatMap(({ id, title }) => {
      // An absent, null or empty value leaves the phase out of the preset. 0 is a real offset and
      // is kept, which is why the test compares with '' instead of asking for a truthy value.
      // Since the loop follows `phasePlans`, unknown phase ids in the request are ignored.
      const days = Object(sent.offsets)[id] ?? '';
      return days === '' ? [] : [[id, wholeFrom(days, offsetRange, `${name} / ${title}`)]];
    }),
  ),
});

/**
 * Every rule in `ruleFields` has to be sent: a missing one reads as 'undefined' in `wholeFrom` and
 * is refused. The lowest value is 1, and the highest comes from the field's own entry.
 */
const rulesFrom = (sent: Record<string, unknown>): PromoterRules => {
  const rules = Object.fromEntries(
    ruleFields.map(([rule, label, max]) => [rule, wholeFrom(sent[rule], { min: 1, max }, label)]),
  ) as PromoterRules;
  // Equal values pass, so a minimum and a maximum of 3 mean exactly three bands.
  if (rules.normalMin > rules.normalMax || rules.nightMin > rules.nightMax)
    refuse(400, 'A minimum of bands cannot be above its maximum.');
  // This sets the night minimum against the day maximum: 8 and 8 pass, 8 and 7 are refused.
  if (rules.nightMin > rules.dayMax) refuse(400, 'A day fest cannot have fewer bands than a night fest needs.');
  return rules;
};

const scheduleFrom = (sent: unknown): TemplateRow[] => {
  if (!Array.isArray(sent) || sent.length > 50) return refuse(400, 'A schedule holds up to 50 tasks.');
  const rows = sent.map((row): TemplateRow => {
    // The optional access lets a null row get as far as the refusal for its missing title, before
    // `row[1]` is read.
    const title = text(row?.[0], 180) || refuse(400, 'Give every task a title.');
    return [title, wholeFrom(row[1], offsetRange, title)];
  });
  // Titles are compared in lower case, so 'Final push' and 'final push' clash. An empty schedule
  // passes, with 0 titles for 0 rows.
  const isDistinct = new Set(rows.map(([title]) => title.toLowerCase())).size === rows.length;
  return isDistinct ? rows : refuse(400, 'Give each task of a schedule a title of its own.');
};

const presetsView = (town: Town): PresetsView => ({
  presets: Object.fromEntries(town.showPresets),
  phases: phasePlans.map(({ id, title }) => ({ id, title })),
});

const contentStaff = (call: Call): Account => {
  const account = member(call);
  return holds(account, 'content') ? account : refuse(403, 'Promotion templates are kept by the content staff.');
};

/**
 * The handlers call this after the change is stored, so a refused save leaves no entry.
 */
const record = (town: Town, actor: Account, page: string, name: string): void =>
  void audit(town, {
    actor,
    action: `production.${page}`,
    did: `saved the ${name}`,
    object: { id: `defaults:${page}`, name, href: `#/work/${page}` },
    reason: '',
  });

export const routes = new Hono<Env>()
  .basePath('/workspace')
  .get('/presets', (call) => {
    administrator(call);
    return call.json(presetsView(call.var.town));
  })
  .put('/presets', async (call) => {
    const { town } = call.var;
    const account = administrator(call);
    const sent = Object((await body(call)).presets);
    // `Object` turns a missing `presets` into an empty object, so such a request ends in this
    // refusal and not in an exception.
    if (!Object.keys(sent).length) refuse(400, 'There are no presets to save.');
    // All presets are read before the first is stored, so one bad value refuses the whole save and
    // changes nothing. The loop follows the stored ids: a preset that was not sent stays as it is,
    // and an unknown id adds none.
    const presets = [...town.showPresets].map(
      ([id, held]) => [id, sent[id] ? presetFrom(held, sent[id]) : held] as const,
    );
    for (const [id, preset] of presets) town.showPresets.set(id, preset);
    record(town, account, 'presets', 'show presets');
    return call.json(presetsView(town));
  })
  .get('/guide-rules', (call) => {
    administrator(call);
    return call.json({ rules: call.var.town.guideRules } satisfies RulesView);
  })
  .put('/guide-rules', async (call) => {
    const { town } = call.var;
    const account = administrator(call);
    // `rulesFrom` refuses bad input before `changeRules` is called.
    changeRules(town, account, rulesFrom(Object((await body(call)).rules)));
    record(town, account, 'rules', 'promoter rules');
    return call.json({ rules: town.guideRules } satisfies RulesView);
  })
  .get('/templates', (call) => {
    contentStaff(call);
    return call.json({ templates: call.var.town.promotionTemplates } satisfies TemplatesView);
  })
  .put('/templates', async (call) => {
    const { town } = call.var;
    const account = contentStaff(call);
    const { standard, short } = Object((await body(call)).templates);
    // Both schedules are checked before `Object.assign` runs, so a bad short one leaves the
    // standard one untouched. Both have to be sent, since a missing one is not an array and is
    // refused.
    Object.assign(town.promotionTemplates, { standard: scheduleFrom(standard), short: scheduleFrom(short) });
    record(town, account, 'templates', 'promotion templates');
    return call.json({ templates: town.promotionTemplates } satisfies TemplatesView);
  });
