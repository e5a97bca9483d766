/** The path and request body for the preview of each city form. */
import { type Api, path } from '../../kit/answers.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { signed, type TwoSteps } from '../../kit/sync/reviewed-write.ts';
import type { CityChange, CityChangePreview, CityPilot, TeamCity } from '../../records/city-records.ts';
import { entryOf } from './setup-steps.ts';

/** The data of the current page. On the index, `id` is the id for a new pilot. */
export interface Held {
  id: string;
  tab: string;
  city?: CityPilot;
}

export interface CityWrite {
  route: string;
  body: { intent: string };
}

export const twoStepsOf = (api: Api): TwoSteps<CityWrite, CityChangePreview, CityChange> => {
  const at = (route: string) => signed<CityWrite['body'], CityChangePreview, CityChange>(api, route);
  return {
    preview: ({ route, body }) => at(route).preview(body),
    apply: ({ route, body }, preview, requestId) => at(route).apply(body, preview, requestId),
  };
};

interface Sent {
  form: HTMLFormElement;
  data: FormData;
  held: Held;
  /** The id of the row that the form belongs to. */
  id: string;
  version: number;
}

/** How a form differs from the default, which sends its named fields and the city's version to the city. */
interface Rule {
  /** The path below the city's own. */
  to?: string;
  route?(sent: Sent): string;
  /** Replaces the named fields. */
  only?(sent: Sent): object;
  /** Added to the named fields. */
  more?(sent: Sent): object;
}

const intake = { to: '/onboarding' };
const handoff = { to: '/handoff' };

const rules: Record<string, Rule> = {
  step: {
    only: ({ form, data, held, id }) => ({
      step: id,
      entry: entryOf(id, form, data, held.city as TeamCity),
      ...textsOf(data, 'reason'),
    }),
  },
  invite: intake,
  approve: { ...intake, more: ({ id, version }) => ({ inviteId: id, inviteVersion: version }) },
  policy: intake,
  policy_decide: { ...intake, more: ({ id, version }) => ({ reviewId: id, reviewVersion: version }) },
  ledger: {
    route: () => '/measurements/ledger',
    only: ({ data, held }) => ({
      version: undefined,
      scene: held.id,
      ...textsOf(data, 'reason'),
      entry: { ...textsOf(data, 'category', 'date', 'value', 'reference'), actual: data.has('actual') },
    }),
  },
  propose_handoff: handoff,
  confirm_handoff: handoff,
  cancel_handoff: handoff,
  export: handoff,
  accept_handoff: { route: ({ id }) => path`/city-operations/incoming/${id}`, more: ({ version }) => ({ version }) },
};

export const writeOf = (form: HTMLFormElement, data: FormData, held: Held): CityWrite => {
  const { cityForm = '', id = '', version } = form.dataset;
  const { to = '', route, only, more } = rules[cityForm] ?? {};
  const sent = { form, data, held, id, version: Number(version) };
  const fields = only?.(sent) ?? { ...Object.fromEntries(data), ...more?.(sent) };
  const body = { version: held.city?.version, ...fields, ...textsOf(data, 'intent') };
  return { route: route?.(sent) ?? path`/city-operations/${held.id}` + to, body };
};
