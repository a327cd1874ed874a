import type { HudComponent } from './MainUIInfo';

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
