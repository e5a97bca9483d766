/**
 * The drawings of the emblems: enamel pins on a field of 100 by 100. The style sheet gives them their dark
 * outline, and moves or lights the parts that carry a class. None holds an id, so any number may share a page.
 */
import { html, type Markup } from '../../kit/markup.ts';

/**
 * The maps below call this while the module loads, so the drawings are built once and reused.
 * Later shapes are painted over earlier ones. An open line gets its rim by being drawn twice: a
 * dark stroke of 11 under a coloured one of 6 leaves (11 - 6) / 2 = 2.5 on either side, so the two
 * paths must change together. The overlay follows the `svg` as a sibling, which means the view box
 * does not scale it; the emblem with a photograph on its screen uses it for the image.
 */
const drawing = (shapes: Markup, overlay?: Markup): Markup =>
  html`<svg viewBox="0 0 100 100">${shapes}</svg>${overlay}`;

// biome-ignore format: drawings
export const classicEmblems: ReadonlyMap<string, Markup> = new Map(Object.entries({
    'eq': drawing(html`
      <rect x="8" y="16" width="84" height="68" rx="8" fill="#2c2932"/>
      <rect x="12" y="20" width="76" height="60" rx="5" fill="none" stroke="#c9c7cf" stroke-width="1.5"/>
      <path d="M24 29v42M37 29v42M50 29v42M63 29v42M76 29v42" fill="none" stroke="#8d8b95" stroke-width="2.5"/>
      <path d="M20 39h8M33 50h8M46 58h8M59 47h8M72 36h8" fill="none" stroke="#fff6e4" stroke-width="7" stroke-linecap="square"/>
      <path d="M19 39h10M32 50h10M45 58h10M58 47h10M71 36h10" fill="none" stroke="#ff5a3c" stroke-width="2"/>`),
    'cutout-star': drawing(html`
      <path d="M53 2l14 29 31 6-22 25 5 35-31-17-31 15 7-33L2 36l35-4z" fill="#fbf5e6"/>
      <path d="M52 16l10 22 23 3-17 18 4 24-22-12-21 11 5-23-18-18 25-2z" fill="#ff2da8" stroke="none"/>
      <path d="M52 16l-2 37 12-15zM85 41L50 53l18 6zM72 83L50 53v18zM29 82l21-29-16 6zM16 41l34 12-9-14z" fill="#a3106a" stroke="none"/>`),
    'record-label': drawing(html`
      <circle cx="50" cy="50" r="46" fill="#1d1a21"/>
      <g fill="none" stroke="#fff3" stroke-width="0.8">
      <circle cx="50" cy="50" r="34"/>
      <circle cx="50" cy="50" r="38"/>
      <circle cx="50" cy="50" r="42"/></g>
      <circle cx="50" cy="50" r="30" fill="#f3e6c8"/>
      <path d="M21 50a29 29 0 0 0 58 0z" fill="#db7a3a" stroke="none"/>
      <circle cx="50" cy="50" r="8" fill="#17121c"/>
      <text x="50" y="39" font-size="17" fill="#17121c">45</text>
      <text x="50" y="71" font-size="9" fill="#17121c">R.P.M.</text>
      <path d="M16 32a39 39 0 0 1 16-16" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>`),
    'stitched-heart': drawing(html`
      <path d="M50 92C-14 52 12-8 50 24 88-8 114 52 50 92z" fill="#d8456b"/>
      <path d="M50 26l-7 16 13 12-11 15 5 21C111 52 87-5 50 26z" fill="#8295d3" stroke="none"/>
      <path d="M50 83C0 50 19 4 48 32M54 31C82 5 100 50 50 83" fill="none" stroke="#fff3e6" stroke-width="1.8" stroke-dasharray="4 4.5"/>
      <path d="M50 25l-7 17 13 12-11 15 5 22" fill="none" stroke="#17121c" stroke-width="2"/>
      <path d="M39 34l15 3M42 52l14-8M44 57l13 8M41 78l14-3" fill="none" stroke="#fff3e6" stroke-width="2.6"/>`),
}));

/** By the key of their scene pack. */
// biome-ignore format: drawings
export const sceneEmblems: ReadonlyMap<string, Markup> = new Map(Object.entries({
    'soft-focus': drawing(html`
      <circle cx="50" cy="35" r="31" fill="#d9d0ff33" stroke="none"/>
      <circle cx="35" cy="62" r="31" fill="#ffc9e833" stroke="none"/>
      <circle cx="65" cy="62" r="31" fill="#bfe6ff33" stroke="none"/>
      <g stroke-width="9">
      <circle cx="50" cy="35" r="24" fill="none"/>
      <circle cx="35" cy="62" r="24" fill="none"/>
      <circle cx="65" cy="62" r="24" fill="none"/></g>
      <circle cx="50" cy="35" r="24" fill="none" stroke="#d9d0ff" stroke-width="5"/>
      <circle cx="35" cy="62" r="24" fill="none" stroke="#ffc9e8" stroke-width="5"/>
      <circle cx="65" cy="62" r="24" fill="none" stroke="#bfe6ff" stroke-width="5"/>
      <path d="M74 6q2 10 11 12-9 2-11 12-2-10-11-12 9-2 11-12z" fill="#fff" stroke-width="1.5"/>`),
    'feedback-burn': drawing(html`
      <path d="M5 52h9l6-18 8 40 9-62 7 54" fill="none" stroke="#17121c" stroke-width="11"/>
      <path d="M5 52h9l6-18 8 40 9-62 7 54" fill="none" stroke="#ff8a4c" stroke-width="6"/>
      <path d="M55 34l6 56 9-66 8 40 6-14h11" fill="none" stroke="#17121c" stroke-width="11"/>
      <path d="M55 34l6 56 9-66 8 40 6-14h11" fill="none" stroke="#ffd9a0" stroke-width="6"/>
      <path d="M50 8l3 11 7-6-3 12-8-2z" fill="#fff1c4" stroke-width="1.5"/>
      <path d="M47 78l4 10-8 5z" fill="#ff8a4c" stroke-width="1.5"/>`),
    'low-mass': drawing(html`
      <path d="M37 34a16 16 0 1 1 26 0" fill="none" stroke="#17121c" stroke-width="11"/>
      <path d="M37 34a16 16 0 1 1 26 0" fill="none" stroke="#c6d0d8" stroke-width="6"/>
      <path d="M26 32h48l18 58H8z" fill="#75838f"/>
      <path d="M27 34h9L22 88H11z" fill="#b6c2cc" stroke="none"/>
      <path d="M66 34h7l16 54H77z" fill="#4c5761" stroke="none"/>
      <rect x="30" y="52" width="40" height="24" rx="3" fill="#2a3037" stroke-width="2"/>
      <text x="50" y="71" font-size="20" fill="#dfe7ed">1 T</text>`),
    'desert-prism': drawing(html`
      <path d="M50 2L58.8 17.2L74 8.4L74 26L91.6 26L82.8 41.2L98 50L82.8 58.8L91.6 74L74 74L74 91.6L58.8 82.8L50 98L41.2 82.8L26 91.6L26 74L8.4 74L17.2 58.8L2 50L17.2 41.2L8.4 26L26 26L26 8.4L41.2 17.2z" fill="#ffd27a"/>
      <path d="M18 46a30 30 0 0 1 60 0z" fill="#ff9e7a"/>
      <path d="M22 54a30 30 0 0 0 60 0z" fill="#b5497a"/>
      <path d="M28 63h48M35 72h34" fill="none" stroke="#ffd27a" stroke-width="2.5"/>
      <path d="M30 34a22 22 0 0 1 14-11" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>`),
    'concrete-echo': drawing(html`
      <path d="M6 90V68l14-11h10V46l14-11h10V24l14-11h26v66L80 90z" fill="#e2e3dc"/>
      <path d="M6 90V68h24V46h24V24h26v66z" fill="#a9aaa2"/>
      <path d="M80 24l14-11v66L80 90z" fill="#6e6f6a"/>
      <path d="M30 68l14-11V46M54 46" fill="none" stroke="#17121c" stroke-width="0"/>
      <path d="M18 79h0M42 79h0M66 79h0M42 57h0M66 57h0M66 35h0" fill="none" stroke="#4b4c48" stroke-width="4.5"/>`),
    'black-glass': drawing(html`
      <path d="M56.8 1.5L62 23.6L82 12.9L74.3 34.2L97 36L79 49.9L97.1 63.7L74.4 65.6L82.2 86.9L62.1 76.3L57.1 98.5L46 78.7L29.8 94.6L31.1 72L8.9 76.6L22.2 58.3L1 50.2L22.1 41.9L8.7 23.6L30.9 28.1L29.5 5.5L45.8 21.3zM50 24a26 26 0 1 0 .1 0z" fill="#9a86b3" fill-rule="evenodd"/>
      <path d="M50 19L57.1 16.7L63.8 18.9L68.2 24.9L70.8 31.3L74.2 36L79.5 40.4L83.8 46.4L83.8 53.6L79.5 59.6L74.2 64L70.8 68.7L68.2 75.1L63.8 81.1L57.1 83.3L50 81L44.2 77.4L38.6 75.6L31.8 75.1L24.7 72.8L20.5 67L20.5 59.6L22.2 52.9L22.2 47.1L20.5 40.4L20.5 33L24.7 27.2L31.8 24.9L38.6 24.4L44.2 22.6L50 19" fill="none" stroke="#17121c" stroke-width="7.5"/>
      <path d="M50 19L57.1 16.7L63.8 18.9L68.2 24.9L70.8 31.3L74.2 36L79.5 40.4L83.8 46.4L83.8 53.6L79.5 59.6L74.2 64L70.8 68.7L68.2 75.1L63.8 81.1L57.1 83.3L50 81L44.2 77.4L38.6 75.6L31.8 75.1L24.7 72.8L20.5 67L20.5 59.6L22.2 52.9L22.2 47.1L20.5 40.4L20.5 33L24.7 27.2L31.8 24.9L38.6 24.4L44.2 22.6L50 19" fill="none" stroke="#cfc6da" stroke-width="2.5"/>
      <path d="M50 19L55.8 22.6L61.4 24.4L68.2 24.9L75.3 27.2L79.5 33L79.5 40.4L77.8 47.1L77.8 52.9L79.5 59.6L79.5 67L75.3 72.8L68.2 75.1L61.4 75.6L55.8 77.4L50 81L42.9 83.3L36.2 81.1L31.8 75.1L29.2 68.7L25.8 64L20.5 59.6L16.2 53.6L16.2 46.4L20.5 40.4L25.8 36L29.2 31.3L31.8 24.9L36.2 18.9L42.9 16.7L50 19" fill="none" stroke="#17121c" stroke-width="7.5"/>
      <path d="M50 19L55.8 22.6L61.4 24.4L68.2 24.9L75.3 27.2L79.5 33L79.5 40.4L77.8 47.1L77.8 52.9L79.5 59.6L79.5 67L75.3 72.8L68.2 75.1L61.4 75.6L55.8 77.4L50 81L42.9 83.3L36.2 81.1L31.8 75.1L29.2 68.7L25.8 64L20.5 59.6L16.2 53.6L16.2 46.4L20.5 40.4L25.8 36L29.2 31.3L31.8 24.9L36.2 18.9L42.9 16.7L50 19" fill="none" stroke="#8d7f9e" stroke-width="2.5"/>
      <path d="M50 35q-20 26 0 29 20-3 0-29z" fill="#e8355f"/>
      <path d="M46 52v4" fill="none" stroke="#fff" stroke-width="2" opacity="0.75"/>`),
    'trunk-rattle': drawing(html`
      <path d="M9 20h82l7 60H2z" fill="#7a3fb0"/>
      <circle cx="27" cy="50" r="20" fill="#f2c14e"/>
      <g class="kx-emblem-cone">
      <circle cx="27" cy="50" r="15" fill="#4a4652"/>
      <circle cx="27" cy="50" r="10" fill="none" stroke="#fff8" stroke-width="1"/>
      <circle cx="27" cy="50" r="5.5" fill="#d7d5dc" stroke-width="1.5"/></g>
      <circle cx="73" cy="50" r="20" fill="#f2c14e"/>
      <g class="kx-emblem-cone">
      <circle cx="73" cy="50" r="15" fill="#4a4652"/>
      <circle cx="73" cy="50" r="10" fill="none" stroke="#fff8" stroke-width="1"/>
      <circle cx="73" cy="50" r="5.5" fill="#d7d5dc" stroke-width="1.5"/></g>
      <path d="M44 27h12" fill="none" stroke="#ff5a6a" stroke-width="3"/>`),
    'overclock': drawing(html`
      <rect x="10" y="65" width="28" height="28" fill="#14707a"/>
      <rect x="5" y="60" width="28" height="28" fill="#4de8f4"/>
      <path d="M9 64h10v4h-6v6h-4z" fill="#fff" stroke="none"/>
      <rect x="38" y="37" width="28" height="28" fill="#8a1f66"/>
      <rect x="33" y="32" width="28" height="28" fill="#ff5cc8"/>
      <path d="M37 36h10v4h-6v6h-4z" fill="#fff" stroke="none"/>
      <rect x="66" y="9" width="28" height="28" fill="#8a861a"/>
      <rect x="61" y="4" width="28" height="28" fill="#f4f15a"/>
      <path d="M65 8h10v4h-6v6h-4z" fill="#fff" stroke="none"/>`),
    'candy-shell': drawing(html`
      <path d="M50 8L64.7 33.8L93.7 39.8L73.8 61.7L77 91.2L50 79L23 91.2L26.2 61.7L6.3 39.8L35.3 33.8z" fill="#f2d9b0" stroke-width="5"/>
      <path d="M50 19L60.6 39.4L83.3 43.2L67.1 59.6L70.6 82.3L50 72L29.4 82.3L32.9 59.6L16.7 43.2L39.4 39.4z" fill="#ee3557" stroke-width="1.5"/>
      <path d="M50 54l33-11-16 17 4 22-21-10z" fill="#b8173c" stroke="none"/>
      <path d="M49 31l-6 13-13 2" fill="none" stroke="#fff" stroke-width="3" opacity="0.75"/>
      <path d="M82 5q2 9 10 11-8 2-10 11-2-9-10-11 8-2 10-11z" fill="#fff" stroke-width="1.5"/>`),
    'service-panel': drawing(html`
      <rect x="14" y="8" width="72" height="84" rx="7" fill="#ffd43b"/>
      <path d="M16 76l14 14h12L16 64zM42 78l12 12h12L54 78zM66 78l12 12 6-3v-3l-6-6z" fill="#17121c" stroke="none"/>
      <path d="M22 16h0M78 16h0" fill="none" stroke="#17121c" stroke-width="5"/>
      <rect x="33" y="18" width="34" height="54" rx="6" fill="#25222a"/>
      <circle cx="50" cy="62" r="5" fill="#5fdb6c" stroke="none"/>
      <g class="kx-emblem-latch">
      <rect x="38" y="34" width="24" height="38" rx="5" fill="#d9d8de"/>
      <path d="M44 56h12M44 63h12" fill="none" stroke="#77757f" stroke-width="2"/></g>
      <rect x="30" y="31" width="40" height="8" rx="4" fill="#9a98a3" stroke-width="2"/>`),
    'side-door': drawing(html`
      <g class="kx-emblem-lit">
      <path d="M14 62H4M86 62h10M22 86l-7 7M78 86l7 7" fill="none" stroke="#ffe3a1" stroke-width="3.5"/></g>
      <path d="M50 3v14" fill="none" stroke="#17121c" stroke-width="5"/>
      <path d="M41 38c0 10-13 13-13 28a22 22 0 0 0 44 0c0-15-13-18-13-28z" fill="#b9b3a4" class="kx-emblem-glass"/>
      <path d="M46 44l-4 22 5-4 3 5 3-5 5 4-4-22" fill="none" stroke="#8a5a1e" stroke-width="1.8"/>
      <path d="M42 14h16v8q24 4 30 20H12q6-16 30-20z" fill="#3f7a68"/>
      <path d="M26 34q6-6 16-7" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>
      <path d="M35 68q1 9 8 13" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>`),
    'deck-check': drawing(html`
      <rect x="10" y="6" width="80" height="88" rx="14" fill="#e6c08a"/>
      <rect x="15" y="11" width="70" height="78" rx="10" fill="#34313a" stroke-width="1"/>
      <path d="M34.9 12.5L45.5 23.1L41.6 37.6L27.1 41.5L16.5 30.9L20.4 16.4z" fill="#dcdbe1"/>
      <circle cx="31" cy="27" r="8" fill="#7fdb8a" stroke-width="2"/>
      <path d="M27 27h8M31 23v8" fill="none" stroke="#17121c" stroke-width="2.4"/>
      <path d="M72.9 12.5L83.5 23.1L79.6 37.6L65.1 41.5L54.5 30.9L58.4 16.4z" fill="#dcdbe1"/>
      <circle cx="69" cy="27" r="8" fill="#7fdb8a" stroke-width="2"/>
      <path d="M65 27h8M69 23v8" fill="none" stroke="#17121c" stroke-width="2.4"/>
      <path d="M34.9 58.5L45.5 69.1L41.6 83.6L27.1 87.5L16.5 76.9L20.4 62.4z" fill="#dcdbe1"/>
      <circle cx="31" cy="73" r="8" fill="#7fdb8a" stroke-width="2"/>
      <path d="M27 73h8M31 69v8" fill="none" stroke="#17121c" stroke-width="2.4"/>
      <path d="M72.9 58.5L83.5 69.1L79.6 83.6L65.1 87.5L54.5 76.9L58.4 62.4z" fill="#dcdbe1"/>
      <circle cx="69" cy="73" r="8" fill="#7fdb8a" stroke-width="2"/>
      <path d="M65 73h8M69 69v8" fill="none" stroke="#17121c" stroke-width="2.4"/>`),
    'all-ages': drawing(html`
      <g transform="rotate(-12 50 50)">
      <path d="M4 24h92v17a9 9 0 0 0 0 18v17H4V59a9 9 0 0 0 0-18zM42 30L47.3 43.7L62 44.5L50.6 53.8L54.3 68L42 60L29.7 68L33.4 53.8L22 44.5L36.7 43.7z" fill="#5fd6c2" fill-rule="evenodd"/>
      <path d="M72 28v46" fill="none" stroke="#17121c" stroke-width="2" stroke-dasharray="1 5"/></g>
      <path d="M82.4 71.8L83 80.6L91 84.5L82.7 87.7L81.6 96.5L75.9 89.6L67.2 91.3L72 83.8L67.8 76L76.3 78.2z" fill="#5fd6c2" stroke-width="2"/>`),
    'flash-test': drawing(html`
      <circle cx="50" cy="50" r="46" fill="#2a272f"/>
      <circle cx="50" cy="50" r="41" fill="none" stroke="#ff6b5e" stroke-width="2"/>
      <circle cx="50" cy="50" r="36" fill="#7fd4ff"/>
      <g class="kx-emblem-blades">
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#dcdae2" stroke-width="1.8" transform="rotate(0 50 50)"/>
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#a4a1ad" stroke-width="1.8" transform="rotate(60 50 50)"/>
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#dcdae2" stroke-width="1.8" transform="rotate(120 50 50)"/>
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#a4a1ad" stroke-width="1.8" transform="rotate(180 50 50)"/>
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#dcdae2" stroke-width="1.8" transform="rotate(240 50 50)"/>
      <path d="M50 37L80.5 30.9A36 36 0 0 0 48.7 14L38.7 43.5z" fill="#a4a1ad" stroke-width="1.8" transform="rotate(300 50 50)"/></g>
      <path d="M50 37L61.3 43.5L61.3 56.5L50 63L38.7 56.5L38.7 43.5z" fill="#173a5e" stroke-width="1.5" class="kx-emblem-opening"/>
      <circle cx="46" cy="46" r="3" fill="#fff" stroke="none"/>`),
    'merch-table': drawing(html`
      <g transform="translate(4 2) rotate(-28 50 50) scale(.92)">
      <path d="M18 28V16M34 28V6M50 28V12M66 28V3M82 28V18" fill="none" stroke="#ee52c8" stroke-width="11"/>
      <path d="M10 32q4-9 12-4t14-1 14 0 14 0 14 1 12 4z" fill="#ff9ae8" stroke-width="2"/>
      <rect x="4" y="31" width="92" height="7" rx="1" fill="#5fd6e8" stroke-width="2.5"/>
      <path d="M38 46h24l-7 14H45z" fill="#aeacb6"/>
      <rect x="7" y="38" width="86" height="9" rx="3" fill="#e6e4ea"/>
      <rect x="42" y="58" width="16" height="42" rx="8" fill="#dca564"/>
      <circle cx="50" cy="91" r="2.5" fill="#17121c" stroke-width="0"/>
      <path d="M47 65v16" fill="none" stroke="#fff" stroke-width="2" opacity="0.75"/></g>`),
    'late-slot': drawing(html`
      <g class="kx-emblem-lit">
      <path d="M50 16a18 18 0 0 0-3-12M39 19a28 28 0 0 0-3-15M80 4a18 18 0 0 1 5 14" fill="none" stroke="#ffb347" stroke-width="3"/></g>
      <g class="kx-emblem-aerial">
      <path d="M54 46L68 9" fill="none" stroke="#17121c" stroke-width="7"/>
      <path d="M54 46L68 9" fill="none" stroke="#e6e4ea" stroke-width="2"/>
      <circle cx="68" cy="9" r="4" fill="#ff6b5e" stroke-width="2"/></g>
      <path d="M50 56l6-15" fill="none" stroke="#17121c" stroke-width="9"/>
      <path d="M50 56l6-15" fill="none" stroke="#aaa7b3" stroke-width="4"/>
      <rect x="10" y="50" width="80" height="44" rx="11" fill="#8a4526"/>
      <circle cx="32" cy="72" r="14" fill="#f3dfb4" stroke-width="2"/>
      <path d="M23 66h18M21 72h22M23 78h18" fill="none" stroke="#8a4526" stroke-width="2"/>
      <rect x="53" y="58" width="29" height="13" rx="3" fill="#8a7448" stroke-width="2" class="kx-emblem-glass"/>
      <path d="M70 59v11" fill="none" stroke="#d8261a" stroke-width="2"/>
      <circle cx="60" cy="82" r="4.5" fill="#f3dfb4" stroke-width="2"/>
      <circle cx="75" cy="82" r="4.5" fill="#f3dfb4" stroke-width="2"/>`),
    'kx-tv-after-midnight': drawing(html`
      <path d="M32 5l18 20L72 6M24 86l-4 8M76 86l4 8" fill="none" stroke="#17121c" stroke-width="6.5"/>
      <path d="M32 5l18 20L72 6M24 86l-4 8M76 86l4 8" fill="none" stroke="#d7d5dc" stroke-width="1.5"/>
      <rect x="4" y="24" width="92" height="64" rx="9" fill="#8f68d6"/>
      <rect x="11" y="31" width="62" height="50" rx="8" fill="#17121c"/>
      <circle cx="85" cy="40" r="5" fill="#f0e6d2" stroke-width="2"/>
      <path d="M80 54h10M80 60h10M80 66h10" fill="none" stroke="#17121c" stroke-width="2"/>
      <circle cx="85" cy="77" r="3.5" fill="#a3241a" stroke-width="1.5" class="kx-emblem-power"/>`, html`<img src="/assets/kx-tv-sticker.jpg" alt="" loading="lazy">`),
    'generator-set': drawing(html`
      <path d="M50 72v8q0 14 16 13t24-16" fill="none" stroke="#17121c" stroke-width="11"/>
      <path d="M50 72v8q0 14 16 13t24-16" fill="none" stroke="#ff7033" stroke-width="6"/>
      <rect x="43" y="5" width="14" height="34" rx="7" fill="#e9c46a"/>
      <rect x="22" y="14" width="10" height="26" rx="2" fill="#e6e4ea"/>
      <rect x="68" y="14" width="10" height="26" rx="2" fill="#e6e4ea"/>
      <path d="M27 22h0M73 22h0" fill="none" stroke="#17121c" stroke-width="3.5"/>
      <path d="M14 36h72v14q-2 16-22 20v8H36v-8q-20-4-22-20z" fill="#ff7033"/>
      <path d="M54 41L41 57h9l-3 11 13-16h-9z" fill="#fff1c4" stroke-width="1.5"/>
      <path d="M21 43v7" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>`),
    'burn-folder': drawing(html`
      <g class="kx-emblem-disc">
      <circle cx="50" cy="50" r="46" fill="#d5dbe6"/>
      <path d="M50 50L65.2 8.2A44.5 44.5 0 0 1 76.8 14.5z" fill="#ffb3dc" stroke="none"/>
      <path d="M50 50L76.8 14.5A44.5 44.5 0 0 1 86 23.8z" fill="#fff3a8" stroke="none"/>
      <path d="M50 50L86 23.8A44.5 44.5 0 0 1 92.1 35.5z" fill="#a8f0cf" stroke="none"/>
      <path d="M50 50L92.1 35.5A44.5 44.5 0 0 1 94.5 48.4z" fill="#8fcaff" stroke="none"/>
      <path d="M50 50L34.8 91.8A44.5 44.5 0 0 1 23.2 85.5z" fill="#ffb3dc" stroke="none"/>
      <path d="M50 50L23.2 85.5A44.5 44.5 0 0 1 14 76.2z" fill="#fff3a8" stroke="none"/>
      <path d="M50 50L14 76.2A44.5 44.5 0 0 1 7.9 64.5z" fill="#a8f0cf" stroke="none"/>
      <path d="M50 50L7.9 64.5A44.5 44.5 0 0 1 5.5 51.6z" fill="#8fcaff" stroke="none"/>
      <circle cx="50" cy="50" r="18" fill="#eef3f8" stroke-width="1.5"/>
      <circle cx="50" cy="50" r="12" fill="none" stroke="#8a94a6" stroke-width="1"/>
      <circle cx="50" cy="50" r="6.5" fill="#17121c"/>
      <text x="38" y="27" font-size="13" fill="#1d2a8a" transform="rotate(-26 38 27)">mix 4</text></g>`),
    'patch-jacket': drawing(html`
      <g transform="rotate(-7 50 50)">
      <rect x="6" y="18" width="88" height="64" rx="7" fill="#e9c9a8"/>
      <rect x="17" y="29" width="66" height="42" rx="3" fill="#a82c2c" stroke-width="1.5"/>
      <path d="M11 21l5 5m0-5l-5 5M11 74l5 5m0-5l-5 5M23 21l5 5m0-5l-5 5M23 74l5 5m0-5l-5 5M35 21l5 5m0-5l-5 5M35 74l5 5m0-5l-5 5M47 21l5 5m0-5l-5 5M47 74l5 5m0-5l-5 5M59 21l5 5m0-5l-5 5M59 74l5 5m0-5l-5 5M71 21l5 5m0-5l-5 5M71 74l5 5m0-5l-5 5M83 21l5 5m0-5l-5 5M83 74l5 5m0-5l-5 5M9 35l5 5m0-5l-5 5M9 48l5 5m0-5l-5 5M9 61l5 5m0-5l-5 5M86 35l5 5m0-5l-5 5M86 48l5 5m0-5l-5 5M86 61l5 5m0-5l-5 5" fill="none" stroke="#17121c" stroke-width="1.6"/>
      <text x="50" y="62" font-size="35" fill="#fff3e0">K.X</text></g>`),
    'pin-spell': drawing(html`
      <g transform="rotate(-20 50 50)">
      <path d="M86 30L9 39a9 9 0 1 0 4 0M11 57h78" fill="none" stroke="#17121c" stroke-width="7"/>
      <path d="M86 30L9 39a9 9 0 1 0 4 0M11 57h78" fill="none" stroke="#e6e4ea" stroke-width="2"/>
      <path d="M78 25h6q16 0 16 18T88 61V44q0-7-10-7z" fill="#dcdae2" stroke-width="2.5"/>
      <g class="kx-emblem-bead">
      <rect x="21" y="48" width="16" height="19" rx="4" fill="#ff9ecb" stroke-width="2"/>
      <text x="29.0" y="63" font-size="16" fill="#17121c">&lt;</text></g>
      <g class="kx-emblem-bead">
      <rect x="37.5" y="48" width="16" height="19" rx="4" fill="#ff9ecb" stroke-width="2"/>
      <text x="45.5" y="63" font-size="16" fill="#17121c">3</text></g>
      <g class="kx-emblem-bead">
      <rect x="54" y="48" width="16" height="19" rx="4" fill="#fff" stroke-width="2"/>
      <text x="62.0" y="63" font-size="16" fill="#17121c">K</text></g>
      <g class="kx-emblem-bead">
      <rect x="70.5" y="48" width="16" height="19" rx="4" fill="#a9b3ff" stroke-width="2"/>
      <text x="78.5" y="63" font-size="16" fill="#17121c">X</text></g></g>`),
    'quarter-run': drawing(html`
      <path d="M18 62h64l13 20v10H5V82z" fill="#3b3f8f"/>
      <path d="M5 82h90v10H5z" fill="#5fdb6c"/>
      <ellipse cx="42" cy="71" rx="15" ry="5" fill="#17121c"/>
      <ellipse cx="76" cy="72" rx="7" ry="4" fill="#ffd43b" stroke-width="2"/>
      <g class="kx-emblem-stick">
      <path d="M42 70V34" fill="none" stroke="#17121c" stroke-width="9"/>
      <path d="M42 70V34" fill="none" stroke="#dcdae2" stroke-width="4"/>
      <circle cx="42" cy="24" r="18" fill="#ee3545"/>
      <path d="M31 22q2-8 10-9" fill="none" stroke="#fff" stroke-width="3.5" opacity="0.75"/></g>`),
    'tape-hiss': drawing(html`
      <rect x="3" y="19" width="94" height="62" rx="6" fill="#3a332d"/>
      <rect x="10" y="25" width="80" height="40" rx="3" fill="#efe3cd" stroke-width="1.5"/>
      <path d="M11 44h78v6H11z" fill="#c8503a" stroke="none"/>
      <path d="M11 52h78v6H11z" fill="#4c8a92" stroke="none"/>
      <path d="M18 33q4-6 6 0t6-1 6 0 8-1h14" fill="none" stroke="#27327a" stroke-width="1.6"/>
      <rect x="23" y="41" width="54" height="18" rx="9" fill="#5a3418" stroke-width="2"/>
      <g class="kx-emblem-reel">
      <circle cx="33" cy="50" r="7" fill="#fff6e4" stroke-width="1.5"/>
      <circle cx="33" cy="50" r="4" fill="#17121c" stroke="#17121c" stroke-width="3" stroke-dasharray="1.8 2.4" stroke-linecap="butt"/></g>
      <g class="kx-emblem-reel">
      <circle cx="67" cy="50" r="7" fill="#fff6e4" stroke-width="1.5"/>
      <circle cx="67" cy="50" r="4" fill="#17121c" stroke="#17121c" stroke-width="3" stroke-dasharray="1.8 2.4" stroke-linecap="butt"/></g>
      <path d="M24 81l4-11h44l4 11z" fill="#57504a" stroke-width="2"/>
      <path d="M36 76h0M64 76h0" fill="none" stroke="#17121c" stroke-width="3.5"/>`),
    'buddy-exe': drawing(html`
      <circle cx="74" cy="13" r="9" fill="none" stroke-width="7"/>
      <circle cx="74" cy="13" r="9" fill="none" stroke="#e6e4ea" stroke-width="3"/>
      <path d="M68 20l-7 9" fill="none" stroke="#17121c" stroke-width="7"/>
      <path d="M68 20l-7 9" fill="none" stroke="#e6e4ea" stroke-width="2"/>
      <path d="M46 20c22 0 36 28 36 47S64 97 46 97 10 86 10 67s14-47 36-47z" fill="#8df0ce"/>
      <path d="M46 28L54.2 35.4L65.3 35L66.8 46L75.5 52.8L69.6 62.2L72 73L61.4 76.4L56.3 86.2L46 82L35.7 86.2L30.6 76.4L20 73L22.4 62.2L16.5 52.8L25.2 46L26.7 35L37.8 35.4z" fill="#ff9ecb" stroke-width="1.5"/>
      <rect x="28" y="43" width="36" height="31" rx="4" fill="#8a9a84" stroke-width="2" class="kx-emblem-glass"/>
      <path d="M38 47.5h3.2v3.2h-3.2zM50.8 47.5h3.2v3.2h-3.2zM38 50.7h16v3.2h-16zM34.8 53.9h6.4v3.2h-6.4zM44.4 53.9h3.2v3.2h-3.2zM50.8 53.9h6.4v3.2h-6.4zM34.8 57.1h22.4v3.2h-22.4zM34.8 60.3h6.4v3.2h-6.4zM50.8 60.3h6.4v3.2h-6.4zM38 63.5h16v3.2h-16zM38 66.7h3.2v3.2h-3.2zM50.8 66.7h3.2v3.2h-3.2z" fill="#17121c" stroke="none" class="kx-emblem-pet"/>
      <circle cx="32" cy="87" r="3.3" fill="#fff3a8" stroke-width="1.5"/>
      <circle cx="46" cy="90" r="3.3" fill="#fff3a8" stroke-width="1.5"/>
      <circle cx="60" cy="87" r="3.3" fill="#fff3a8" stroke-width="1.5"/>
      <path d="M30 33q5-6 11-7" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>`),
    'night-circuit': drawing(html`
      <path d="M34 22V8M50 22V8M66 22V8M34 78v14M50 78v14M66 78v14M22 34H8M22 50H8M22 66H8M78 34h14M78 50h14M78 66h14" fill="none" stroke="#17121c" stroke-width="7.5"/>
      <path d="M34 22V8M50 22V8M66 22V8M34 78v14M50 78v14M66 78v14M22 34H8M22 50H8M22 66H8M78 34h14M78 50h14M78 66h14" fill="none" stroke="#d9bb6a" stroke-width="2.5"/>
      <rect x="19" y="19" width="62" height="62" rx="6" fill="#22302b"/>
      <path d="M50 50V26M50 50v24M50 50H26M50 50h24M28 28l8 8h8M72 72l-8-8h-8M72 28l-8 8v8M28 72l8-8v-8" fill="none" stroke="#3f6b57" stroke-width="2.2" class="kx-emblem-fiber"/>
      <circle cx="50" cy="50" r="27" fill="#45dc8e55" stroke="none" class="kx-emblem-lit"/>
      <circle cx="50" cy="50" r="10" fill="#2c5a44" stroke-width="2" class="kx-emblem-glass"/>
      <circle cx="47" cy="47" r="2.5" fill="#fff" stroke="none"/>`),
    'kx-tv-static': drawing(html`
      <path d="M16 22l-7 9h9l-8 11M84 22l7 9h-9l8 11" fill="none" stroke="#a8ccff" stroke-width="2.5" class="kx-emblem-lit"/>
      <path d="M38 86v9M50 86v10M62 86v9" fill="none" stroke="#17121c" stroke-width="6.5"/>
      <path d="M38 86v9M50 86v10M62 86v9" fill="none" stroke="#d9bb6a" stroke-width="1.5"/>
      <path d="M26 74V34q0-20 19-23l5-7 5 7q19 3 19 23v40z" fill="#36435c" class="kx-emblem-glass"/>
      <rect x="35" y="28" width="30" height="40" rx="2" fill="#101828" stroke-width="1.5"/>
      <path d="M38 33h24M38 38h24M38 43h24M38 48h24M38 53h24M38 58h24M38 63h24" fill="none" stroke="#d6e8ff" stroke-width="3" stroke-dasharray="2 3 5 2 1 4 3" stroke-linecap="butt" class="kx-emblem-field"/>
      <path d="M31 40v-7q1-11 10-15" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.75"/>
      <rect x="23" y="71" width="54" height="16" rx="3" fill="#3a3340"/>
      <text x="50" y="83" font-size="11" fill="#cfe2ff">K.X TV</text>`),
    'fight-club': drawing(html`
      <g class="kx-emblem-soap">
      <rect x="6" y="36" width="88" height="48" rx="15" fill="#d97a98"/>
      <rect x="6" y="26" width="88" height="48" rx="15" fill="#ffb0c4"/>
      <rect x="16" y="34" width="68" height="32" rx="9" fill="none" stroke="#d97a98" stroke-width="2"/>
      <text x="51" y="61" font-size="28" fill="#fff0f4">K.X</text>
      <text x="50" y="60" font-size="28" fill="#b04a6e">K.X</text></g>
      <g stroke-width="1.5" class="kx-emblem-bubbles">
      <circle cx="80" cy="18" r="9" fill="#ffffffcc"/>
      <circle cx="64" cy="11" r="5" fill="#ffffffcc"/>
      <circle cx="14" cy="82" r="7" fill="#ffffffcc"/></g>`),
}));
