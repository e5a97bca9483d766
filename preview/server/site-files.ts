/** Serves the built site: compressed, with lasting copies of the files whose names change with their content. */

import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { brotliCompressSync, gzipSync } from 'node:zlib';
import { getMimeType } from 'hono/utils/mime';
import { decoded } from '../../site/kit/answers.ts';
import { html } from '../../site/kit/markup.ts';
import { channelOf, inWrapper } from '../desktop/stand-in-host.ts';
import { pagePath, withStandIns } from './addresses.ts';

/**
 * A name counts as hashed if its last eight characters before the extension follow a hyphen and
 * are all lowercase hex digits, or hold at least one capital, digit or underscore. So
 * `app-Bx3kQ9_z.js` is kept for a year, while `site-overview.css` is not: "overview" is eight
 * plain letters.
 */
const named = /-(?:[\da-f]{8}|(?=[\w-]*[A-Z0-9_])[\w-]{8})\.\w+$/;
const textual = /^(?:text\/|image\/svg|application\/(?:json|javascript|manifest))/;

/**
 * The order is the preference: `packed` takes the first name that the request accepts, so Brotli
 * wins over gzip.
 */
const packers: Record<string, (body: Buffer) => Buffer> = {
  // Each file is compressed only once, so as strongly as possible.
  br: (body) => brotliCompressSync(body),
  gzip: (body) => gzipSync(body),
};

const open = (file: string) => {
  const read = readFileSync(file);
  const body = file.endsWith('.html') ? Buffer.from(withStandIns(read.toString())) : read;
  const type = getMimeType(file) ?? 'application/octet-stream';
  // The empty key holds the body as it is. It is filled from the start, so `packed` looks up a
  // packer only for `br` or `gzip`.
  const packed = new Map<string, Buffer>([['', body]]);
  return {
    etag: `"${createHash('sha256').update(body).digest('base64url').slice(0, 20)}"`,
    type,
    cache: named.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
    packed(accepted: string) {
      const encoding = textual.test(type) ? (Object.keys(packers).find((name) => accepted.includes(name)) ?? '') : '';
      const ready = packed.get(encoding) ?? (packers[encoding] as (body: Buffer) => Buffer)(body);
      packed.set(encoding, ready);
      return { encoding, ready };
    },
  };
};

const missing = html`<!doctype html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>Nothing here / Morvane.Nightfold</title><link rel="icon" href="/site-mark.svg"><link rel="stylesheet" href="/preview/look.css">
<body class="front-page">
<header class="topbar"><a class="wordmark" href="/"><img src="/site-mark.svg" alt="" width="32" height="32"><span>Morvane<i>.</i>Nightfold</span></a>
<nav class="visitor-nav" aria-label="Site"><a href="/#shows">Shows</a> <a href="/#shows?view=calendar">Calendar</a> <a href="/#photos">Photos</a> <a href="/community/#/login">Sign in</a></nav>
<a class="pill primary" href="/community/#/join">Join K.X</a></header>
<main><section><h1>Nothing hangs here</h1><p>This page is not part of the preview. Whoever hosts the site adds it.</p>
<p><a class="pill" href="/">Public shows</a></p></section></main></body></html>`.toString();

export const siteFiles = (root: string) => {
  // The folder is listed once, when the handler is made: a file added later gets the 404 page.
  // Separators become slashes so that the keys match URL paths on every system.
  const files = new Map(
    readdirSync(root, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => {
        const file = join(entry.parentPath, entry.name);
        return [`/${relative(root, file).split(sep).join('/')}`, file];
      }),
  );
  const opened = new Map<string, ReturnType<typeof open>>();

  return (request: Request): Response => {
    const url = new URL(request.url);
    const path = pagePath(decoded(url.pathname));
    // A folder asked for without its final slash is redirected, since relative links in its page
    // would otherwise resolve one level too high. The query is kept.
    if (files.has(`${path}/index.html`)) return Response.redirect(new URL(`${url.pathname}/${url.search}`, url), 301);
    const found = files.get(path.endsWith('/') ? `${path}index.html` : path);
    if (!found) return new Response(missing, { status: 404, headers: { 'Content-Type': 'text/html; charset=utf-8' } });
    const channel = channelOf(url);
    // Pages for a channel are built anew for each request and bypass `opened`, because their
    // content depends on the channel.
    if (channel && found.endsWith('.html')) {
      const bridge = `<script>${readFileSync(join(root, '../offline-bridge.js'), 'utf8')}</script>`;
      const page = inWrapper(withStandIns(readFileSync(found, 'utf8')), channel, bridge);
      return new Response(page, {
        headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-cache' },
      });
    }
    // A file is read at its first request and kept in memory with its compressed forms, so later
    // changes on disk do not show until the handler is made again.
    const file = opened.get(found) ?? open(found);
    opened.set(found, file);
    const headers = { ETag: file.etag, 'Cache-Control': file.cache, Vary: 'Accept-Encoding' };
    if (request.headers.get('If-None-Match') === file.etag) return new Response(null, { status: 304, headers });
    const { encoding, ready } = file.packed(request.headers.get('Accept-Encoding') ?? '');
    return new Response(new Uint8Array(ready), {
      headers: { ...headers, 'Content-Type': file.type, ...(encoding ? { 'Content-Encoding': encoding } : {}) },
    });
  };
};
