import type { FeatureClasses } from './features';

/** Managers and stores of the whole game, declared and filled by `src/app/managers.ts`. */
export interface Managers {}

interface Basis extends Managers {
  readonly classes: FeatureClasses;
  readonly afterSceneChange: (() => void)[];
}

/**
 * The way up: through these slots lower layers reach the managers and features above them.
 * They are filled at start-up, so read them when a call happens, never while a module loads.
 */
export const ManageBasis = { classes: {}, afterSceneChange: [] } as unknown as Basis;
