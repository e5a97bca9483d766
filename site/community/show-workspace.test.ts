/*
 * Checks what survives a move between workspace pages: a show's link back, and the header. The
 * tests share one main element outside the document and fill it anew before each call under test.
 * Visits are built from a parsed hash, so the code under test sees the same segments and page that
 * a real address would give.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import type { Visit } from '../kit/room.ts';
import { takeApart } from './addresses.ts';
import { createCommunityNavigation } from './community-navigation.ts';
import { loadWorkspaceRoute, mountShowReturn } from './show-workspace.ts';

const main = document.createElement('main');
const visit = (hash: string, actor = 'ines') => ({ ...takeApart(hash), hash, actor }) as unknown as Visit;

test('the way back of a show travels to its other pages, not to other shows', () => {
  const links = [
    '#/production/low%20tide/assets',
    '#/work/show/low%20tide/tasks?view=open',
    '#/production/kite',
    '#/work/today',
  ];
  fill(
    main,
    html`<section class="production-workspace"><div class="production-sticky"></div>${links.map((href) => html`<a href="${href}">Go</a>`)}</section>`,
  );
  mountShowReturn(main, visit('#/work/show/low%20tide/sheet?return=%23%2Fwork'), createCommunityNavigation(main, main));
  // The added link comes first, as it goes right below the sticky bar. The tasks link keeps
  // view=open and gains the return with an ampersand, while the other show and the page without a
  // show stay as they were.
  expect([...main.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    '#/work',
    '#/production/low%20tide/assets?return=%23%2Fwork',
    '#/work/show/low%20tide/tasks?view=open&return=%23%2Fwork',
    '#/production/kite',
    '#/work/today',
  ]);
});

test('between two pages of Crew HQ the header stays, for the same member', () => {
  const draw = () => {
    fill(
      main,
      html`<p>Notice</p><div class="production-workspace"><header class="production-sticky">Crew HQ</header><p>Old</p></div>`,
    );
    main.dataset.workspaceActor = 'ines';
    return main.querySelector('header');
  };
  const header = draw();
  loadWorkspaceRoute(main, visit('#/work/today'));
  expect(main.querySelector('header')).toBe(header);
  // The notice lies beside the workspace and the old text inside it, so both levels have to be
  // emptied around the header.
  expect(main.querySelectorAll('p')).toHaveLength(0);
  expect(main.querySelector('.production-workspace > .kx-loading-layout')).not.toBeNull();
  // One difference is enough to lose the header: first another member on the same page, then the
  // same member on a page outside Crew HQ.
  for (const next of [visit('#/work/today', 'mara'), visit('#/shows')]) {
    draw();
    loadWorkspaceRoute(main, next);
    expect(main.querySelector('header')).toBeNull();
  }
});
