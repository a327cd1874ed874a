import type { UiObject } from '../../engine/ui/UiObject';
import type { ComponentBasis } from './ComponentBasis';

/** A part of the main interface. `onDisplay` and `onHide` are called each time it is shown and hidden. */
export type HudComponent = ComponentBasis & {
  /**
   * Finds a control by name, for the tutorial and for flying rewards. Needed only if the control is not a direct child.
   */
  getBtn?(name: string): UiObject | null;
  getRect?(): unknown;
};

type GroupName =
  | 'gro_fire'
  | 'gro_build_queue'
  | 'gro_rmap_left'
  | 'gro_rmap_right_up'
  | 'gro_rmap_up'
  | 'gro_mission'
  | 'lst_mission';

/** Parts of the main interface that belong to other features. Each feature registers its class here. */
export const hudGroups: { [N in GroupName]?: new () => HudComponent } = {};
