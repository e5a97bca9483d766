import { expect, test } from 'vitest';
import { personas } from '../../../site/cities/shared/city-choices.ts';
import type {
  CityChangePreview,
  CityIndex,
  CityReport,
  IncomingHandoff,
  OrganizerCity,
  OrganizerIntake,
  PersonaPreview,
  TeamCity,
} from '../../../site/records/city-records.ts';
import type { IdentityContext } from '../../../site/records/identity-records.ts';
import type { MeasurementDashboard } from '../../../site/records/measurement-records.ts';
import type { Session } from '../../../site/records/session-records.ts';
import { visit } from '../../../testing/visits.ts';
import { removeAccount } from '../../account/preferences.ts';
import type { Story } from '../../posts/stories.ts';
import { productionOf } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';
import { scenePacks } from '../../shows/packs.ts';

const [running, nearlyReady, fresh] = ['wexcombe', 'alder-crossing', 'pell-harbor'].map((name) => `/scene-${name}`) as [
  string,
  string,
  string,
];

const open = () => {
  const town = openTown();
  const app = createApp(town);
  const as = async (username?: string) => {
    const { call, ask } = await visit(app, username);
    const read = async <Answer>(route: string) => (await call<Answer>('GET', `/city-operations${route}`)).body;
    const confirmed = async (route: string, sent: object) => {
      const looked = await call<CityChangePreview>('POST', route, { ...sent, action: 'preview' });
      if (looked.status !== 200) return looked;
      const { status } = await call('POST', route, {
        ...sent,
        action: 'apply',
        preview: looked.body.signature,
        confirm: true,
      });
      return { status, body: looked.body };
    };
    /** Previews a write on the city's present version and confirms it. Returns the answer, or the refusal. */
    const write = (route: string, intent: string, sent: object = {}) => {
      const version = town.cityPilots.get(/scene-[^/]+/.exec(route)?.[0] ?? '')?.version;
      return confirmed(`/city-operations${route}`, { intent, version, ...sent });
    };
    const save = (city: string, step: string, entry: object) =>
      write(city, 'save_step', { step, entry, reason: 'Because.' });
    const review = async (city: string, persona: string) =>
      write(city, 'review_preview', {
        persona,
        basis: (await read<PersonaPreview>(`${city}/perspective?as=${persona}`)).basis,
      });
    const draft = (city: string) =>
      call<{ eventId: string }>('POST', '/workspace/drafts', {
        title: 'First Night',
        sceneId: city.slice(1),
        preferredDates: [],
      });
    return { call, ask, read, confirmed, write, save, review, draft };
  };
  return { town, as };
};

test('an activated pilot is a scene for members, whose shows the public site never tells of', async () => {
  const { as } = open();
  const sol = await as('sol');
  const juno = await as('juno.park');
  const visitor = await as();
  const choose = () =>
    juno.call('PUT', '/identity-context', { key: 'scene', value: nearlyReady.slice(1), revision: 1 });
  expect((await choose()).status).toBe(400);
  expect((await sol.write(nearlyReady, 'activate')).status).toBe(400);
  await sol.review(nearlyReady, 'city_reviewer');
  expect((await sol.read<TeamCity>(nearlyReady)).checklist.ready).toBe(true);
  await sol.save(nearlyReady, 'identity', { name: 'Alder' });
  expect((await sol.read<TeamCity>(nearlyReady)).checklist.steps.at(-1)?.missing).toHaveLength(4);
  for (const persona of personas) await sol.review(nearlyReady, persona);
  expect((await (await as('june.w')).write(nearlyReady, 'activate')).status).toBe(403);
  expect((await sol.write(nearlyReady, 'activate')).status).toBe(200);
  expect((await choose()).status).toBe(200);
  await sol.save(nearlyReady, 'identity', { name: 'Alder Falls' });
  expect((await juno.call<Session>('GET', '/session')).body.navigation?.sceneName).toBe('Alder Falls');
  expect(
    (await juno.call<IdentityContext>('GET', '/identity-context')).body.scenes.map(({ name }) => name),
  ).not.toContain('Pell Harbor');

  expect(JSON.stringify((await juno.call('GET', '/show-discovery')).body)).toContain('Wheelbarrow Sessions');
  const entry = ['shows', 'shows/wheelbarrow-sessions', 'scene/artist/horse-insurance'].map(
    (end) => `/api/community/entry/${end}`,
  );
  for (const address of [
    '/data/shows.json',
    '/calendars/public.ics',
    '/calendars/embed?event=wheelbarrow-sessions',
    ...entry,
  ])
    expect(await (await visitor.ask(address)).text(), address).not.toContain('Wheelbarrow');
});

test('visitors find neither a pilot’s venue nor its scene packs', async () => {
  const { town, as } = open();
  const juno = await as('juno.park');
  const visitor = await as();
  const [pack] = scenePacks(town) as [Story];
  pack.editorial.sceneEntries.push('venue:grain-exchange');
  pack.editorial.eventIds.push('wheelbarrow-sessions');
  const packed = `/entry/scene-packs/${pack.id}`;
  expect((await visitor.call('GET', '/entry/scene/venue/grain-exchange')).status).toBe(404);
  expect(JSON.stringify((await visitor.call('GET', packed)).body)).not.toMatch(/Grain|Wheelbarrow/);
  pack.sceneId = running.slice(1);
  expect((await visitor.call('GET', packed)).status).toBe(404);
  expect(JSON.stringify((await juno.call('GET', packed)).body)).toMatch(/Grain.*Wheelbarrow/);
});

test('whoever holds the door of a pilot’s show can enter Crew HQ', async () => {
  const { town, as } = open();
  town.accounts.get(sampleId('theo.l'))?.permissions.push({ capability: 'checkin', event_id: 'wheelbarrow-sessions' });
  const theo = await as('theo.l');
  const home = { borough: 'Outside Morvane', showOnProfile: false, revision: 0 };
  expect((await theo.call('PUT', '/borough-preference', home)).status).toBe(200);
});

test('running a show in a pilot opens none of the house’s contacts, advances or gear', async () => {
  const { town, as } = open();
  const tova = await as('tova.m');
  const opened = async () => [
    (await tova.call('GET', '/workspace/agency/directory/band/velvet-hinge')).status === 200,
    (await tova.call('POST', '/workspace/agency/directory', {})).status !== 403,
    (await tova.call('GET', '/workspace/staff/venue-advance')).status === 200,
    JSON.stringify((await tova.call('GET', '/workspace/staff/gear')).body).includes('Cash box'),
    JSON.stringify((await tova.call('GET', '/workspace/staff/show/wheelbarrow-sessions/gear')).body).includes('KX-'),
  ];
  expect(await opened()).not.toContain(true);
  productionOf(town, 'rust-carnival').team.push(sampleId('tova.m'));
  expect(await opened()).not.toContain(false);
});

test('a role allows its own work in its own city', async () => {
  const { town, as } = open();
  const wes = await as('wes.h');
  const tova = await as('tova.m');
  const juno = await as('juno.park');
  const ines = await as('ines.k');
  expect((await wes.read<TeamCity>(running)).rights.steps).toEqual(['sources', 'resources']);
  const organizer = await tova.read<OrganizerCity>(running);
  expect(Object.keys(organizer.entry)).toEqual(['identity', 'geography']);
  expect(organizer.shows.map(({ id }) => id)).toEqual(['wheelbarrow-sessions']);
  expect(await juno.read<CityIndex>('')).toMatchObject({ cities: [], platform: false, invitations: [] });
  const refused = [
    await wes.save(running, 'policy', { neutral: false }),
    await wes.write(`${running}/handoff`, 'export'),
    await wes.draft(running),
    await ines.draft(running),
    await tova.draft(nearlyReady),
    await tova.draft('/scene-morvane'),
    await (await as('june.w')).save(running, 'team', { reviewer: '' }),
    await juno.write('/scene-mine', 'create', { name: 'Mine' }),
    ...(await Promise.all(
      [fresh, `${running}/report`, `${running}/onboarding`].map((route) => wes.call('GET', `/city-operations${route}`)),
    )),
    await tova.call('GET', `/city-operations${running}/perspective`),
    await wes.call('GET', '/workspace/shows/untitled-spring-thing'),
  ];
  expect(refused.map(({ status }) => status)).toEqual(refused.map(() => 403));

  const { eventId } = (await tova.draft(running)).body;
  expect((await wes.call('GET', `/workspace/shows/${eventId}`)).body).toMatchObject({
    cityScope: { name: 'Wexcombe' },
    rights: { dateReview: true, editProduction: false },
  });
  const show = `/workspace/shows/${eventId}`;
  const date = town.clock.day(80);
  const production = productionOf(town, eventId);
  Object.assign(production.dateRequest, { status: 'requested', dates: [date] });
  expect(JSON.stringify((await wes.call('GET', '/workspace/roles?review=1')).body)).toMatch(
    /^(?!.*Spring).*First Night/,
  );
  expect((await wes.call('GET', `${show}/live`)).status).toBe(200);
  const decision = { status: 'approved', date, revision: production.revision };
  expect((await tova.call('POST', `${show}/guide/date`, decision)).status).toBe(403);
  expect((await wes.call('POST', `${show}/guide/date`, decision)).status).toBe(200);
});

test('a step refuses what is wrong, and keeps what is only unfinished', async () => {
  const sol = await open().as('sol');
  const wrong: [string, string, object, string][] = [
    [fresh, 'identity', { name: 'saltgate' }, 'already has this name'],
    [fresh, 'identity', { slug: 'wexcombe' }, 'already has this slug'],
    [running, 'identity', { slug: 'other' }, 'stays as it is'],
    [fresh, 'identity', { accent: 'red; background: url(x)' }, 'accent color'],
    [fresh, 'identity', {}, 'Nothing differs'],
    [running, 'geography', { timeZone: '' }, 'time zone'],
    [running, 'geography', { timeZone: 'EST' }, 'time zone'],
    [running, 'team', { operator: sampleId('wes.h') }, 'through Handoff'],
    [fresh, 'team', { escalation: sampleId('wes.h') }, 'already be a platform administrator'],
    [fresh, 'sources', { items: [{ label: 'A', type: 'roster', url: 'https://me:secret@a.example/' }] }, 'https://'],
    [fresh, 'resources', { items: [null] }, 'title'],
  ];
  for (const [city, step, entry, words] of wrong)
    expect((await sol.save(city, step, entry)).body.error).toContain(words);
  await sol.save(fresh, 'identity', {
    slug: 'pell',
    title: 'Pell',
    description: 'Boats.',
    accent: '#202020',
    artMode: 'text_only',
  });
  expect((await sol.read<TeamCity>(fresh)).checklist.steps[0]?.missing).toEqual([
    expect.stringContaining('lighter accent'),
  ]);
});

test('access comes with an approval alone, and ends or returns by an independent decision', async () => {
  const { as } = open();
  const june = await as('june.w');
  const theo = await as('theo.l');
  const sol = await as('sol');
  const noor = await as('noor.h');
  const route = `${running}/onboarding`;
  await june.write(route, 'invite', { organizer: '@theo.l', reason: 'Known.' });
  expect((await theo.call<Session>('GET', '/session')).body.navigation).toMatchObject({ cityPending: true });
  const inviteId = (await theo.read<CityIndex>('')).invitations[0]?.id;
  const approve = (inviteVersion: number) =>
    june.write(route, 'approve_organizer', { inviteId, inviteVersion, reason: 'Fits.' });
  expect((await approve(1)).status).toBe(400);
  const answer = (who: typeof theo, intent: string) =>
    who.call('POST', `/city-operations/invitation/${inviteId}`, {
      intent,
      version: 1,
      confirm: true,
      requestId: intent,
    });
  const answers = [
    await answer(june, 'accept'),
    await answer(theo, 'accept'),
    await answer(theo, 'accept'),
    await answer(theo, 'decline'),
  ];
  expect(answers.map(({ status }) => status)).toEqual([404, 200, 200, 409]);
  expect((await theo.draft(running)).status).toBe(403);
  await approve(2);

  for (const [effect, before, after] of [
    ['revoke_city_creation', 200, 403],
    ['restore_city_creation', 403, 200],
  ] as const) {
    await sol.write(route, 'policy_request', {
      organizer: 'theo.l',
      effect,
      policy: 'Pay',
      reason: 'Secret',
      memberMessage: 'Sorry',
    });
    expect((await theo.draft(running)).status).toBe(before);
    const [review] = (await noor.read<OrganizerIntake>(`${route}?q=theo`)).reviews;
    expect((await june.read<OrganizerIntake>(`${route}?q=theo`)).reviews).toEqual([]);
    expect(JSON.stringify(await theo.read(`/review/${review?.id}`))).toMatch(/^(?!.*Secret).*Sorry/);
    const decision = { reviewId: review?.id, reviewVersion: 1, decision: 'approve', reason: 'Checked.' };
    expect((await sol.write(route, 'policy_decide', decision)).status).toBe(403);
    await noor.write(route, 'policy_decide', decision);
    expect((await theo.draft(running)).status).toBe(after);
  }
  expect((await theo.read<OrganizerCity>(running)).shows).toHaveLength(2);
});

test('a handoff moves nothing until it is accepted and confirmed on the setup it was offered on', async () => {
  const { as } = open();
  const june = await as('june.w');
  const wes = await as('wes.h');
  const sol = await as('sol');
  const route = `${running}/handoff`;
  const incoming = `/incoming${running}`;
  expect((await sol.write(route, 'confirm_handoff')).status).toBe(400);
  await june.save(running, 'policy', { departure: 'Sixty days.' });
  expect((await wes.read<IncomingHandoff>(incoming)).handoff.current).toBe(false);
  expect((await wes.write(incoming, 'accept_handoff')).status).toBe(400);
  await june.write(route, 'cancel_handoff', { reason: 'Outdated.' });
  await june.write(route, 'propose_handoff', { incomingUsername: 'wes.h', plan: 'The same, with sixty days.' });
  expect((await wes.read<CityIndex>('?handoffsPage=2')).handoffs).toMatchObject({
    items: [{ state: 'closed' }, { state: 'closed' }],
    more: false,
  });
  await wes.write(incoming, 'accept_handoff');
  expect((await wes.read<TeamCity>(running)).rights.report).toBe(false);
  expect((await june.write(route, 'confirm_handoff')).status).toBe(403);
  expect((await sol.write(route, 'confirm_handoff')).body.teamEffects).toHaveLength(3);
  expect(await wes.read<TeamCity>(running)).toMatchObject({ operatorAccepted: true, rights: { report: true } });
  expect((await june.read<CityIndex>('')).cities.map(({ name }) => name)).toEqual(['Alder Crossing']);
  expect(JSON.stringify((await wes.write(route, 'export')).body.data)).toMatch(/^(?!.*person-).*wheelbarrow-sessions/);
});

test('an operator fact counts in its own city alone, and is voided from the dashboard', async () => {
  const { town, as } = open();
  const sol = await as('sol');
  const dashboard = async (query = '') =>
    (await sol.call<MeasurementDashboard>('GET', `/measurements/dashboard?tab=support${query}`)).body;
  const atHome = await dashboard();
  const scene = fresh.slice(1);
  const entry = {
    category: 'recurring_cost',
    date: town.clock.day(),
    value: '123.45',
    reference: 'mail-provider',
    actual: true,
  };
  await sol.confirmed('/measurements/ledger', { intent: 'record', scene, entry, reason: 'Billed.' });
  const recurring = async () => (await sol.read<CityReport>(`${fresh}/report`)).operations.recurring;
  expect(await recurring()).toEqual({ revenueCents: null, costCents: 12345, netCents: null });
  expect(await dashboard()).toEqual(atHome);
  const id = (await dashboard(`&scene=${scene}`)).operations?.rows[0]?.id;
  await sol.confirmed('/measurements/ledger', { intent: 'void', scene, id, version: 1, reason: 'Twice.' });
  expect((await recurring()).costCents).toBeNull();
  expect((await (await as('june.w')).read<CityReport>(`${running}/report`)).operations.canRecord).toBe(false);
});

test('a city outlives its people, and the role of an operator who is gone can be given again', async () => {
  const { town, as } = open();
  for (const username of ['june.w', 'wes.h', 'bo.haas']) removeAccount(town, sampleId(username));
  const sol = await as('sol');
  const city = await sol.read<TeamCity>(running);
  expect([city.entry.team.operator, city.operatorAccepted, city.handoff?.incoming]).toEqual(['', false, undefined]);
  expect((await sol.read<OrganizerIntake>(`${running}/onboarding`)).reviews[0]).not.toHaveProperty('person');
  expect((await sol.save(running, 'team', { operator: sampleId('tova.m') })).status).toBe(200);
});
