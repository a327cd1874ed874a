/** Managers and stores of the whole game, declared and filled by `src/app/managers.ts`. */
export interface Managers {}

/** Classes of features that others ask without importing them: each register.ts declares and fills its own. */
export interface FeatureClasses {}

interface Basis extends Managers {
  /** Absent in runs that do not load the feature. */
  readonly classes: Partial<FeatureClasses>;
  readonly afterSceneChange: (() => void)[];
}

/**
 * The way up: through these slots lower layers reach the managers and features above them.
 * They are filled at start-up, so read them when a call happens, never while a module loads.
 */
export const ManageBasis = { classes: {}, afterSceneChange: [] } as unknown as Basis;
