import type { FeatureClasses } from './features';

/**
 * Managers and data objects of the whole game. Those of `src/app/loginManagers.ts` exist from the start. Those of
 * `src/app/managers.ts` are missing until the game's files have been loaded, so code that also runs on the login screen
 * reads them with `?.`.
 *
 * Many unit tests run without some managers of both kinds. The functions that they call therefore use `?.` as well.
 */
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
