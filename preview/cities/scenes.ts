/** The scenes that members can choose: the established ones, and every city pilot from the day it is activated. */
import type { NamedScene } from '../../site/records/page-team-records.ts';
import type { Scene } from '../../site/records/show-answers.ts';
import { establishedScenes } from '../sample/places.ts';
import type { Town } from '../server/town.ts';

export const stores = () => ({ scenes: new Map<string, Scene>(establishedScenes.map((scene) => [scene.id, scene])) });

export const sceneChoices = (town: Town): NamedScene[] =>
  [...town.scenes.values()].map(({ id, name }) => ({ id, name }));

export const cityOf = (town: Town, scene: string): string => town.scenes.get(scene)?.name ?? '';

/** Whether the public site may show a record. Those of pilot cities are only for members. */
export const isInPublicScene = ({ sceneId }: { sceneId: string }): boolean =>
  establishedScenes.some(({ id }) => id === sceneId);
