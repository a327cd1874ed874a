import type { UiObject } from '../../engine/ui/UiObject';
import type { ComponentBasis } from './ComponentBasis';

/** A part of the main interface, which shows and hides it as often as it likes. */
export type HudComponent = ComponentBasis & {
  /** The control that others point at or let things fly to, when it is not simply a child. */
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

/** Parts of the main interface that other features bring along. */
export const hudGroups: { [N in GroupName]?: new () => HudComponent } = {};
