/**
 * The titles and tones of the pages in Crew HQ. A tone is the kind of work that colours a page and marks its heading.
 */
import { built, html, type Markup } from '../kit/markup.ts';
import type { PageStyle, PageTone } from '../kit/page-tone.ts';
import { crewPage } from './shared/crew-pages.ts';
import '../kit/parts.ts';

/** SVG paths for strokes, in a square of 24 units. */
const toneMarks: Partial<Record<PageTone, string>> = {
  booking: 'M4 6h16v14H4zM8 3.5v5M16 3.5v5M4 11h16M8 14.5h2M14 14.5h2M8 17.5h2',
  people: 'M12 3.5a4 4 0 1 0 .1 0M4 20.5c1-8 15-8 16 0',
  artwork: 'M5.5 3.5h9l4 4v13h-13zM14.5 3.5v4h4M8.5 12.5h7M8.5 16h5',
  crew: 'M8 5H4.5v15H8M16 5h3.5v15H16M8.5 13l2.5 2.5 4.5-5M10 7.5h4',
  review: 'M5.5 3.5h13v17h-13zM8.5 8h7M8.5 14l2.5 2.5 4.5-4.5',
  live: 'M2.5 12.5h4l2.5-7 5 13.5 2.5-6.5h5',
  money: 'M3 6h18v12H3zM6.5 10h5M6.5 14h3M15.5 12h2.5',
  reference: 'M5.5 3.5h13v17h-13zM8.5 8h7M8.5 12h7M8.5 16h4.5',
  safety: 'M12 3l7.5 2.8V12c0 4.5-3 7.5-7.5 9-4.5-1.5-7.5-4.5-7.5-9V5.8zM12 8v5M12 16v.5',
  vendors: 'M4 4h16l1.5 5.5h-19zM4.5 9.5v11h15v-11M9.5 20.5v-6h5v6',
};

const pen = html`fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"`;

const roomMark = (tone: PageTone): Markup =>
  html`<svg class="kx-room-mark" viewBox="0 0 24 24" width="24" height="24" ${pen} aria-hidden="true">
    <path d="${toneMarks[tone]}"/>
  </svg>`;

export const crewPageStyle: PageStyle = {
  tone: ({ segments }) => crewPage(segments).tone ?? 'reference',
  title: ({ segments }) => crewPage(segments).title ?? 'Crew HQ',
  mark(heading, tone) {
    heading.classList.add('kx-room-heading');
    if (toneMarks[tone] && !heading.querySelector('.kx-room-mark')) heading.prepend(built(roomMark(tone)));
  },
};
