/** The sample scene that all rooms share: its people, shows, bands and venues come first. */

import * as sampleLives from './sample-lives.ts';
import * as sampleWork from './sample-work.ts';
import * as scene from './scene.ts';

export const sampleRoom = [scene, sampleLives, sampleWork] as const;
