/** The names and number formats of a band's figures. */
import type { MetricKey } from '../../records/contact-records.ts';

/** In the order of the checkboxes, the lanes and all lists. */
export const metricLabels: Record<MetricKey, string> = {
  listeners: 'Spotify listeners',
  local: 'Morvane Spotify listeners',
  instagram: 'Instagram followers',
  pull: 'Pull',
  reliability: 'Reliability',
};

export const metricKeys = Object.keys(metricLabels) as MetricKey[];

export const isRecorded = (value: unknown): value is number => Number.isFinite(value);

const grouped = new Intl.NumberFormat('en-US');

export const count = (value: unknown): string => (isRecorded(value) ? grouped.format(value) : '—');

export const score = (key: MetricKey, value: unknown): string =>
  count(value) + (key === 'reliability' && isRecorded(value) ? '%' : '');

export const change = (key: MetricKey, from: number, to: number): string => {
  // Without this, a very small decrease would be shown as "-0".
  const by = Number((to - from).toFixed(3)) || 0;
  return `${by > 0 ? '+' : ''}${count(by)}${key === 'reliability' ? ' pp' : ''}`;
};
