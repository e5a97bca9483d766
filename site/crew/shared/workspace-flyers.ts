/** Small flyers beside the titles of shows. Private ones are loaded when they are near the screen. */
import { type Api, path } from '../../kit/answers.ts';
import { fileBlob, pictureTypes } from '../../kit/forms/files.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { FlyerValue, WorkspaceFile } from '../../records/desk-records.ts';
import './workspace-flyers.css';

/** The address if it is `https` or a path of this site; otherwise an empty text. */
export const safeAddress = (address: unknown): string =>
  typeof address === 'string' && /^(https:\/\/|\/(?!\/))[^\\\p{Cc}]*$/u.test(address) ? address : '';

export const flyerSource = (flyer: FlyerValue): string =>
  safeAddress(typeof flyer === 'string' ? flyer : flyer?.thumb || flyer?.src);

export const isPicture = (mime?: string): boolean => pictureTypes.includes(mime ?? '');

export const calendarFlyer = (flyer: FlyerValue, fileId?: string | null): Markup => {
  const source = flyerSource(flyer);
  if (!source && !fileId) return nothing;
  const from = source ? html`src="${source}"` : html`data-work-flyer="${fileId}"`;
  return html`<span class="work-flyer-thumb" aria-hidden="true"><img ${from} alt="" decoding="async" loading="lazy"></span>`;
};

/**
 * An object URL for a private picture, released when the signal ends. Empty for other files, and after the signal has
 * ended.
 */
export const privatePicture = async (api: Api, fileId: string, signal: AbortSignal): Promise<string> => {
  const file = await api<WorkspaceFile>(path`/workspace/files/${fileId}`);
  if (signal.aborted || !isPicture(file.mime)) return '';
  const address = URL.createObjectURL(fileBlob(file));
  signal.addEventListener('abort', () => URL.revokeObjectURL(address));
  return address;
};

const mounts = new WeakMap<Element, AbortController>();

/** Loads the private thumbnails under `root`, until the signal ends or the root is mounted again. */
export const mountWorkspaceFlyers = (root: Element, api: Api, signal: AbortSignal): void => {
  mounts.get(root)?.abort();
  const images = root.querySelectorAll('[data-work-flyer]');
  if (!images.length || signal.aborted) return;
  const life = new AbortController();
  mounts.set(root, life);
  const loads = new Map<string, Promise<string>>();

  const show = async (image: HTMLImageElement): Promise<void> => {
    observer.unobserve(image);
    const id = image.dataset.workFlyer ?? '';
    const load = loads.get(id) ?? privatePicture(api, id, life.signal).catch(() => '');
    loads.set(id, load);
    const address = await load;
    if (life.signal.aborted || !image.isConnected) return;
    if (address) image.src = address;
    else if (!image.getAttribute('src')) image.closest('.work-flyer-thumb')?.remove();
  };

  const observer = new IntersectionObserver(
    (seen) => {
      for (const { isIntersecting, target } of seen) if (isIntersecting) void show(target as HTMLImageElement);
    },
    { rootMargin: '140px' },
  );
  for (const image of images) observer.observe(image);
  life.signal.addEventListener('abort', () => observer.disconnect());
  signal.addEventListener('abort', () => life.abort(), { signal: life.signal });
};
