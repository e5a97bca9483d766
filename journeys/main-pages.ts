/** The main pages of each part of the site, and checks that every page must pass. */

/** Who opens which pages, in this order. The empty name is a visitor. */
export const faces: Record<string, string> = {
  '': 'shows event/rust-carnival band/velvet-hinge profile/marisol resources me',
  'juno.park': `me shows archive feed search?q=moon event/rust-carnival band/velvet-hinge venue/corner-cellar
    organization/promoter/the-saturday-committee profile/marisol post/post-9 galleries journal saved notifications edit
    settings/visibility book book/~/contents book/~/shows scene-packs series resources`,
  marisol: `my-bands band-edit/velvet-hinge band-workspace/velvet-hinge work/home work/booking/artist/velvet-hinge
    work/finance`,
  'rafa.d': `work work/today work/shows work/new-show work/show/rust-carnival work/show/rust-carnival/sheet
    work/show/rust-carnival/tasks production/rust-carnival operations/rust-carnival/booking
    operations/rust-carnival/crew work/marketing work/flyers work/finance/show/coat-check-blues
    work/closeout/show/coat-check-blues work/shifts/new`,
  'tomas.r': `work/home work/shifts work/opportunities work/availability work/volunteer show-day/low-tide-signal
    admin/door`,
  sol: `admin admin/inbox admin/content admin/members admin/moderation admin/account-approvals records integrations
    work/staff work/staff/staffing work/cities work/duplicate-shows work/measurements work/lead/low-tide-signal
    staff-show/low-tide-signal/cues`,
};

/** The width of a phone and of a desktop window. */
export const windows = [
  { width: 390, height: 844 },
  { width: 1280, height: 1000 },
];

/** Goes to a page and returns what is wrong with it. This runs in the browser. */
export const lookAt = async (address: string): Promise<string[]> => {
  const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
  const main = document.querySelector<HTMLElement>('main');
  if (location.hash !== address) {
    const turned = new Promise((resolve) => addEventListener('hashchange', resolve, { once: true }));
    location.hash = address;
    await turned;
  }
  const stands = () => main?.ariaBusy === 'false' || document.querySelector('#shows-list .show-row');
  for (let waited = 0; waited < 15_000 && !stands(); waited += 50) await pause(50);
  if (!main || !stands()) return ['It never stands.'];
  // What is added to the page later may still make it too wide.
  await pause(300);
  const heading = main.querySelector('h1, h2, h3')?.textContent ?? '';
  const notice = /.*(?:unavailable|no longer available|not found|access required).*/i.exec(heading);
  const nonsense = /.*(?:Invalid Date|\bNaN\b|\bundefined\b|\[object ).*/.exec(main.textContent);
  const { scrollWidth, clientWidth } = document.documentElement;
  const tooWide = scrollWidth > clientWidth && `It is ${scrollWidth} pixels wide, in a window of ${clientWidth}.`;
  return [notice?.[0], nonsense?.[0], tooWide].filter((fault) => typeof fault === 'string');
};

/** What is wrong with the pages of a person who has just signed in, by address. */
export const faultsFor = async (person: string, look: (address: string) => Promise<string[]>) => {
  const faults: Record<string, string[]> = {};
  for (const page of faces[person]?.split(/\s+/) ?? []) {
    const found = await look(`#/${page}`);
    if (found.length) faults[page] = found;
  }
  return faults;
};
