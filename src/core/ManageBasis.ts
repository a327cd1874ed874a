import type { FeatureClasses } from './features';

/** Managers and data objects of the whole game, declared and filled by `src/app/managers.ts`. */
export interface Managers {}

interface Basis extends Managers {
  readonly classes: FeatureClasses;
  readonly afterSceneChange: (() => void)[];
}

/**
 * Gives lower layers access to the managers and features above them, which they must not import.
 * The members are set at start-up: read them inside functions, never while a module loads.
 */
export const ManageBasis = { classes: {}, afterSceneChange: [] } as unknown as Basis;
