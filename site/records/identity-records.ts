/** Where a member browses, as whom they publish and which show they work on. */
import type { ActingIdentity } from './session-records.ts';

interface ContextValues {
  /** The scene whose shows and pages count as local. */
  scene: string;
  homeScene: string;
  travelScenes: string[];
  actingAs: string;
  show: string;
}
export type ContextKey = keyof ContextValues;

export interface Preference<Value> {
  value: Value;
  revision: number;
}

/** `GET` and `PUT /identity-context`. */
export interface IdentityContext {
  scenes: { id: string; name: string }[];
  identities: ActingIdentity[];
  /** Shows that the member manages. */
  shows: { id: string; date: string; title: string }[];
  preferences: { [Key in Exclude<ContextKey, 'travelScenes'>]: Preference<ContextValues[Key]> } & {
    travelScenes?: Preference<string[]>;
  };
}
