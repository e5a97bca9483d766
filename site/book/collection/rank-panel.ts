/** A member's attendance rank, and the way to the next. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { StickerBook, StickerDefinition } from '../../records/sticker-records.ts';
import { takeFiledRank } from '../opening/filed-ranks.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { stickerThreshold } from '../shared/sticker-rules.ts';
import './rank-panel.css';

/**
 * Draws the attendance rank panel and the material label that sticker rows share with it.
 * attendanceTierMarkup sorts the published tiers, finds the highest one earned and the lowest one
 * not earned, and words the way to the latter with nextLine. Colours pass through colorOr before
 * they enter a style attribute, so only a six-digit hex value gets in and anything else becomes
 * the fallback. celebrateAttendanceRank must run after the markup is in the page, since it finds
 * the rank by its data attribute.
 */
const colorOr = (color: string | undefined, otherwise: string): string =>
  color && /^#[\da-f]{6}$/i.test(color) ? color : otherwise;

export const materialLabel = (material: string, color?: string): Markup =>
  html`<span class="kx-sticker-material" style="--material:${colorOr(color, '#d9d9de')}">${material}</span>`;

const nextLine = (next: StickerDefinition | undefined, count: number): string => {
  if (!next) return 'all published tiers collected';
  // With 12 check-ins and a threshold of 25, 13 are missing. At zero or below the count is
  // reached, and only the award itself is outstanding.
  const missing = stickerThreshold(next) - count;
  if (missing > 0) return `${missing} more to ${next.name}`;
  return next.automatic === true ? 'award pending' : 'approval required';
};

export const attendanceTierMarkup = (
  { book = [], unopenedStickers = [], attendanceTotal: count = 0 }: StickerBook,
  definitions: readonly StickerDefinition[],
): Markup => {
  // The filter makes a new array, so the sort does not reorder the caller's list. Equal thresholds
  // are settled by id to keep the order stable.
  const tiers = definitions
    .filter((one) => one.series === 'kx-attendance' && one.published !== false && one.criteria.kind === 'attendance')
    .sort((one, other) => stickerThreshold(one) - stickerThreshold(other) || one.id.localeCompare(other.id));
  // A sticker whose credit was reversed stays in the book but does not count as a rank.
  const isEarned = (tier: StickerDefinition) =>
    book.some(({ id, creditStatus }) => id === tier.id && creditStatus !== 'reversed');
  // The highest earned tier wins even if a lower one is missing; that lower one is then named as
  // the next.
  const current = tiers.findLast(isEarned);
  const shown = current ?? tiers[0];
  // Without tiers there is no panel. This also keeps Math.max below from getting an empty list,
  // which would give -Infinity.
  if (!shown) return nothing;
  const max = Math.max(...tiers.map(stickerThreshold));
  const sealed = unopenedStickers.includes(shown.id);
  // A sealed rank must not be given away, so its name, material, colour and id all depend on this
  // value and not on current.
  const rank = sealed ? undefined : current;
  const material = rank?.material || rank?.tier;
  // 12 check-ins with a highest tier of 25 fill 48%. A count beyond the highest tier stays at
  // 100%.
  const fill = `--rank-fill:${Math.min(100, (count / max) * 100)}%`;
  const spoken = `${count} verified check-ins; maximum published tier ${max}`;
  const slider = html`<input type="range" min="0" max="${max}" value="${Math.min(count, max)}" disabled aria-label="Verified attendance progress" aria-valuetext="${spoken}">`;
  return html`<section class="kx-rank-panel" ${rank && html`data-attendance-rank="${rank.id}"`} style="${fill}${rank && `;--rank-color:${colorOr(rank.color, '#e8c390')}`}">
    <span class="kx-rank-art">${stickerArtMarkup(shown, { sealed })}</span>
    <div class="kx-rank-name">
      <p class="eyebrow">verified check-ins</p>
      <h3>${sealed ? 'New rank to open' : (current?.name ?? 'Attendance Progress')}</h3>
      ${material && materialLabel(material, rank.color)}
    </div>
    <p class="kx-rank-count"><b>${count}</b> shows</p>
    <div class="kx-rank-way">
      <span class="kx-rank-slider">${slider}</span>
      <p>${nextLine(
        tiers.find((tier) => !isEarned(tier)),
        count,
      )}</p>
    </div>
  </section>`;
};

/** A rank that was filed shines once, when its owner first sees it here. */
export const celebrateAttendanceRank = (root: ParentNode, member: string): void => {
  const panel = root.querySelector<HTMLElement>('[data-attendance-rank]');
  // A sealed or missing rank leaves no attribute to find, so nothing is taken from the filed ranks
  // until the rank can be seen.
  if (panel && takeFiledRank(member, panel.dataset.attendanceRank ?? '')) panel.dataset.rankCelebration = '';
};
