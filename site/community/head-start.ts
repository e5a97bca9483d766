/**
 * The head start of a first visit. `headStart` is written into the head of the member page by the build, so it runs
 * before any file has come and may use nothing outside itself. It reads the session, starts the reads of the first
 * page and preloads its files. The page's own code takes each early answer once.
 */

/** A page as the build describes it: a pattern of its address, its reads, and its files by their place in the list. */
export type EarlyPage = readonly [address: string, reads: readonly string[], files: readonly number[]];

interface Early {
  /** Answers that are on their way, by route; absent once the head start is over. */
  kxEarly?: Map<string, Promise<Response>> | undefined;
}

export const headStart = (
  forMembers: readonly EarlyPage[],
  forVisitors: readonly EarlyPage[],
  files: readonly string[],
  faces: string,
): void => {
  const early = new Map<string, Promise<Response>>();
  (window as Early).kxEarly = early;
  const read = (route: string) => fetch(`/api/community${route}`, { credentials: 'same-origin' });
  const keep = (route: string, answer: Promise<Response>) => {
    // Whoever takes the answer hears of its failure.
    answer.catch(() => {});
    early.set(route, answer);
  };

  // The first date that a browser writes takes it long, so it gets ready while the files are on their way.
  setTimeout(() => Intl.DateTimeFormat());

  // Fonts that are not on the device yet wait until the first page has had the line.
  try {
    if (localStorage.getItem('kx-faces') !== faces) document.documentElement.dataset.facesWait = faces;
  } catch {}

  /** Asks for what the first page of a member needs, or of a visitor when nobody is named. */
  const begin = (member: string) => {
    if ((window as Early).kxEarly !== early || /[?&](?:verify|reset)=/.test(location.search)) return;
    const shared = location.pathname.match(/^\/community\/show\/([^/]+)$/)?.[1];
    const address = shared ? `event/${shared}` : location.hash.replace(/^#\/?/, '') || 'shows';
    for (const [pattern, reads, places] of member ? forMembers : forVisitors) {
      const whole = new RegExp(`^(?:${pattern})$`);
      if (!whole.test(address)) continue;
      for (const form of reads) {
        const route = address.replace(whole, form.replace('$me', member));
        keep(route, read(route));
      }
      for (const place of places) {
        const href = `/assets/${files[place]}`;
        const kind = href.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'preload', as: 'script' };
        document.head.append(Object.assign(document.createElement('link'), { ...kind, crossOrigin: '', href }));
      }
      return;
    }
  };

  // The page gets the session only once its reads are on their way, or it might ask for them too.
  keep(
    '/session',
    read('/session').then(async (session) => {
      const { user, admission } = await session
        .clone()
        .json()
        .catch(() => ({}));
      begin((admission?.approved !== false && user?.id) || '');
      return session;
    }),
  );
};

/** The answer that the head start asked for, once. */
export const takeEarly = (route: string): Promise<Response> | undefined => {
  const { kxEarly } = window as Early;
  const answer = kxEarly?.get(route);
  kxEarly?.delete(route);
  return answer;
};

/** From now on every read asks the server: what came early may be out of date. */
export const dropEarly = (): void => {
  (window as Early).kxEarly = undefined;
};

/** The first page stands: the fonts may come, and the next visit will find them on the device. */
export const endHeadStart = (): void => {
  dropEarly();
  const { dataset } = document.documentElement;
  const faces = dataset.facesWait;
  if (faces === undefined) return;
  // Not before the page has been painted with the faces that stand in.
  requestAnimationFrame(() =>
    setTimeout(async () => {
      try {
        await Promise.all(['Space', 'Rudire'].map((face) => document.fonts.load(`1em ${face}`)));
        localStorage.setItem('kx-faces', faces);
      } catch {}
      // Only now, or the page would be laid out once more for the faces that are still on their way.
      delete dataset.facesWait;
    }),
  );
};
