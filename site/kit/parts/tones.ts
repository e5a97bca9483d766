/**
 * Which tone each state has, and the stamps and badges that show it. Screens never choose a colour for a state
 * themselves.
 */
import { html, type Markup, spaced, type Value } from '../markup.ts';
import { type Extras, outer } from './extras.ts';

export type Tone = 'good' | 'waiting' | 'attention' | 'stopped' | 'quiet';

const states: Record<Tone, string> = {
  /** Done, or as it should be. */
  good: `
    acknowledged active agreed applied approved arrived attended available checked_in cleared complete completed
    confirmed confirmed_published connected current decided discussion_accepted done earned eligible enabled
    final_ready fulfilled granted healthy live ok paid pass passed posted private_pilot published ready received
    reconciled recorded recorded_paid redeemed resolved returned reviewed settled signed succeeded verified`,
  /**
   * Under way, or waiting for somebody else. An accepted offer belongs here too, as it still has to be confirmed or
   * carried out.
   */
  waiting: `
    accepted approval_requested assigned awaiting candidate claimed committed contacted counter countered
    delivered fix_scheduled held in_progress in_review in_use invited offered out out_for_repair pending
    pending_approval prepared preview processing proposed queued ready_to_activate requested reserved review_pending
    review_requested reviewing rights_pending running scheduled scheduled_external sending sent show_requested
    signup_pending submitted tentative waiting waiting_member waitlisted`,
  /** Somebody here has to do something. */
  attention: `
    appealed at_risk booking_changed brief_changed cancel_requested changed changes_requested date_passed details_requested
    discrepancy draft_submitted due edit_due estimate in_setup incomplete maybe missing needed needs_attention
    needs_changes needs_help needs_info needs_repair needs_review new not_connected not_started not_verified open
    out_of_date outstanding owner_needed partial partially_refunded paused postponed reconfirm_now release_review
    rescheduled review revision revisions_requested stale terms_needed todo unassigned uncertain unconfirmed
    unverified waiting_staff warning`,
  /** It failed, or cannot continue. */
  stopped: `
    banned blocked bounced called_off cannot_attend conflict declined denied disputed error fail failed invalid no_show overdue
    refused rejected restricted reversed suspended unavailable urgent`,
  /** Over, or not begun. States that this table does not know count as quiet too. */
  quiet: `
    archived cancelled closed deleted disabled dismissed draft ended expired hidden inactive not_applicable private
    refunded released removed replaced retired revoked skipped superseded unknown unlisted void withdrawn`,
};

const tones = new Map(
  (Object.entries(states) as [Tone, string][]).flatMap(([tone, names]) =>
    names
      .trim()
      .split(/\s+/)
      .map((state) => [state, tone]),
  ),
);

/** Stored states are written in several ways: `in_progress`, `in-progress`, "In progress". */
export const toneOf = (state: string): Tone => tones.get(state.toLowerCase().replace(/[\s-]+/g, '_')) ?? 'quiet';

/**
 * A state in its tone. When a desk uses a word in another sense than the table (an "open" call is going well), pass the
 * state it means, and the desk's own word as the label.
 */
export const stamp = (state: string, label: Value = spaced(state), options?: Extras): Markup =>
  html`<span ${outer('stamp', options)} data-status="${state}" data-tone="${toneOf(state)}">${label}</span>`;

/**
 * The stamp of a record's state. When the desk uses that word in another sense than the table, `meaning` gives the
 * state whose tone fits.
 */
export const badge = (state: string, label: Value = spaced(state) || 'unknown', meaning = state): Markup =>
  stamp(meaning, label, { attributes: html`data-state="${state}"` });

/** Words in a tone, without a frame: "Overdue 1 day". */
export const toned = (tone: Tone, words: Value): Markup =>
  html`<span class="toned" data-tone="${tone}">${words}</span>`;

export type Priority = 'urgent' | 'high' | 'normal' | 'low';

const priorityTones: Record<Priority, Tone> = { urgent: 'stopped', high: 'attention', normal: 'waiting', low: 'quiet' };

export const priority = (level: Priority, label: Value = level): Markup =>
  html`<span class="priority work-priority-${level}" data-tone="${priorityTones[level]}">${label}</span>`;

/** How many things are waiting. At 0 it is on the page but hidden, so that a live count can show it later. */
export const countBadge = (count: number, extras?: Extras): Markup =>
  html`<b ${outer('count-badge', extras)}${!count && html` hidden`}>${count}</b>`;
