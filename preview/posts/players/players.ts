/** The three outside players, served from this machine so that samples and videos play without the internet. */
import { Hono } from 'hono';
import { html, type Markup } from '../../../site/kit/markup.ts';
import { hang, nameOf } from '../../art/darkroom.ts';
import { bytesOf, type Clip } from '../../art/films.ts';
import { playersPath } from '../../server/addresses.ts';
import type { Call, Env } from '../../server/http.ts';
import { putFrame, soundcloud, spotify, whenLoaded, youtube } from './stand-ins.ts';
import { tune } from './tune.ts';

/** An item with this in its address may not be embedded. */
export const refusedMark = 'unavailable';

/**
 * The order counts: an item's number picks its clip by position, so moving an entry changes which
 * items show which clip.
 */
const clips: Clip[] = ['carnival', 'skates', 'train', 'wheel'];
const tunes = 12;

/**
 * Reads the first six characters of the name as a hexadecimal number, so an item keeps its tune or
 * clip from one request to the next.
 */
const numberOf = (item: string): number => Number.parseInt(nameOf(item).slice(0, 6), 16);

const sound = (item: string): Markup => {
  // Addresses run from tune-0 to tune-11 while the seeds run from 1 to 12: number 25 leaves 1,
  // which gives tune-1.wav made from seed 2.
  const seed = numberOf(item) % tunes;
  return html`<audio controls src="${hang(`${playersPath}/tune-${seed}.wav`, () => tune(seed + 1))}"></audio>`;
};

const film = (item: string): Markup => {
  const clip = clips[numberOf(item) % clips.length] as Clip;
  return html`<video controls playsinline src="${hang(`${playersPath}/${clip}.mp4`, () => bytesOf(clip))}"></video>`;
};

const frame = (call: Call, service: string, item: string, media: (item: string) => Markup) =>
  call.html(
    html`<!doctype html><html lang="en"><meta charset="utf-8"><title>Stand-in for ${service}</title>
<link rel="stylesheet" href="/preview/look.css">
<style>body{display:grid;grid-template-rows:minmax(0,1fr) auto;place-items:center;height:100vh;margin:0;padding:.75rem;gap:.5rem;background:var(--wall-deep)}audio,video{width:100%;max-height:100%}</style>
<body>${item.includes(refusedMark) ? html`<p>This cannot be embedded.</p>` : media(item)}<small class="muted">The preview’s stand-in for ${service}</small></body></html>`.toString(),
  );

/**
 * A function placed in a template string becomes its source text. The answer is therefore one call
 * that runs on arrival, with the host path and both helpers as its arguments.
 */
const script = (call: Call, name: string, standIn: typeof spotify) =>
  call.body(`(${standIn})("${playersPath}/${name}", ${whenLoaded}, ${putFrame});`, 200, {
    'Content-Type': 'text/javascript',
  });

/**
 * With strict off, a trailing slash makes no difference. SoundCloud's item comes as a query value,
 * not as a part of the path, and counts as empty when absent.
 */
export const players = new Hono<Env>({ strict: false })
  .get('/spotify/embed/iframe-api/v1', (call) => script(call, 'spotify', spotify))
  .get('/spotify/embed/track/:id', (call) => frame(call, 'Spotify', call.req.param('id'), sound))
  .get('/soundcloud/player/api.js', (call) => script(call, 'soundcloud', soundcloud))
  .get('/soundcloud/player', (call) => frame(call, 'SoundCloud', call.req.query('url') ?? '', sound))
  .get('/youtube/iframe_api', (call) => script(call, 'youtube', youtube))
  .get('/youtube-private/embed/:id', (call) => frame(call, 'YouTube', call.req.param('id'), film));
