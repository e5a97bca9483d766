/** The specimen page: the parts of every desk, each beside the call that makes it. */
import { Hono } from 'hono';
import { html, type Markup, type Value } from '../../site/kit/markup.ts';
import { copyText } from '../../site/kit/page/copy.ts';
import { bindParts } from '../../site/kit/parts/behaviour.ts';
import look from './specimen-page.css?inline';
import * as specimens from './specimens.ts';
import source from './specimens.ts?raw';

/**
 * Viewing the module's exports as a plain record lets a name found in the raw text below serve as
 * the key to the value already drawn under it.
 */
const drawings: Record<string, Value> = specimens;

const written = [...source.matchAll(/^\/\*\* (.+) \*\/\nexport const (\w+) = ([\s\S]+?);$/gm)].map(
  ([, title, name, call]) => ({ title, name, call, drawn: drawings[name as string] }),
);

/**
 * Buttons and dialog find each other by the id `window`, so a page can hold just one such dialog.
 */
const inWindow = (frame: Value): Markup => html`
  <button type="button" class="pill" commandfor="window" command="show-modal">Open it</button>
  <dialog id="window" class="page-dialog" aria-label="A dialog">
    <button type="button" class="dialog-close" commandfor="window" command="close" aria-label="Close window">×</button>
    ${frame}
  </dialog>`;

/**
 * The export name becomes the article's id, so a link such as `#rows` inside a specimen lands on
 * its own article. Renaming the export `dialog` would draw its frame inline instead of in a
 * window.
 */
const specimen = ({ title, name, call, drawn }: (typeof written)[number]): Markup => html`
  <article class="specimen" id="${name}">
    <h2>${title}</h2>
    <div class="work-space">${name === 'dialog' ? inWindow(drawn) : drawn}</div>
    <pre tabindex="0" role="group" aria-label="The call: ${title}"><code>${call}</code></pre>
  </article>`;

const page = (): Markup => html`<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>The parts of every desk | Morvane Nightfold</title>
  <link rel="icon" href="/site-mark.svg" type="image/svg+xml">
  <link rel="stylesheet" href="/preview/parts/look.css">
  <script type="module" src="/preview/parts/behaviour.js"></script>
</head>
<body class="crew-hq" data-area="crew">
  <header class="topbar">
    <a class="wordmark" href="/">Morvane<i>.</i>Nightfold</a>
    <a href="/preview/">Behind the scenes</a>
  </header>
  <main>
    <h1>The parts of every desk</h1>
    <p class="muted">A screen imports them from <code>site/kit/parts.ts</code>, and needs no style sheet of its own.</p>
    ${written.map(specimen)}
  </main>
</body>
</html>`;

/** The parts behave as they do in the site, but no form of this page is sent. */
const script = `(${bindParts})(${copyText});
addEventListener('submit', (event) => event.preventDefault());
document.querySelector('[data-showday-light]').addEventListener('click', ({ currentTarget: toggle }) => {
  toggle.ariaPressed = toggle.closest('.work-space').classList.toggle('showday-low-light');
});`;

/**
 * The page asks for its style and script under `/preview/parts/`, so these routes must be mounted
 * there.
 */
export const specimenRoutes = new Hono()
  .get('/', (call) => call.html(page().toString()))
  .get('/look.css', (call) => call.body(look, 200, { 'Content-Type': 'text/css' }))
  .get('/behaviour.js', (call) => call.body(script, 200, { 'Content-Type': 'text/javascript' }));
