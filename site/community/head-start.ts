/**
 * The head start of a first visit. The build writes the function `headStart` into the head of the member page, so it
 * runs before any file has loaded, and may only use what is inside it. It loads the session, requests the data of the
 * first page and preloads its files. The page's own code then uses each of these answers once.
 */

/**
 * A page as the build describes it: a pattern for its address, the routes it requests, and its files as positions in
 * the list.
 */
export type EarlyPage = readonly [address: string, reads: readonly string[], files: readonly number[]];

interface Early {
  /** Requests that are running, by route. Absent when the head start is over. */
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
    // Whoever uses the answer handles the error.
    answer.catch(() => {});
    early.set(route, answer);
  };

  // Formatting the first date takes browsers long, so it is prepared while the files load.
  setTimeout(() => Intl.DateTimeFormat());

  // Typefaces that are not on the device yet load after the first page, so that they do not slow it down.
  try {
    if (localStorage.getItem('kx-faces') !== faces) document.documentElement.dataset.facesWait = faces;
  } catch {}

  /** Requests what the first page needs, for a member or, with an empty id, for a visitor. */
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

  // The page only gets the session when these requests are running, as it would otherwise send them too.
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

/** The answer that the head start has requested for a route. It can be used once. */
export const takeEarly = (route: string): Promise<Response> | undefined => {
  const { kxEarly } = window as Early;
  const answer = kxEarly?.get(route);
  kxEarly?.delete(route);
  return answer;
};

/** From now on, every request goes to the server, as the early answers may be out of date. */
export const dropEarly = (): void => {
  (window as Early).kxEarly = undefined;
};

/** The first page is drawn, so the typefaces can load. On the next visit, they will be on the device. */
export const endHeadStart = (): void => {
  dropEarly();
  const { dataset } = document.documentElement;
  const faces = dataset.facesWait;
  if (faces === undefined) return;
  // Waits until the page has been painted with the replacement fonts.
  requestAnimationFrame(() =>
    setTimeout(async () => {
      try {
        await Promise.all(['Space', 'Rudire'].map((face) => document.fonts.load(`1em ${face}`)));
        localStorage.setItem('kx-faces', faces);
      } catch {}
      // Not earlier, as the page would be laid out again while the typefaces are still loading.
      delete dataset.facesWait;
    }),
  );
};
