import type { UiComponent } from '../../engine/ui/UiComponent';

/** Data of a hero or troop type. For heroes of other players, some fields are unknown. */
export interface ShownUnit {
  id: number;
  lv?: number;
  rank?: number;
  star?: number;
  potential?: number;
  itArmy?: number;
}

/** Selects the hero or troop type, and how the portrait is shown. */
export interface ComHeroParam {
  /** What the portrait shows: 1 a hero, 2 the troop type beside a hero, 3 a troop type alone. */
  type?: number;
  /** The component to fill. Without it, a new one is created from the UI package Common. */
  com?: UiComponent;
  comName?: string;
  heroUID?: number | string;
  heroID?: number | string;
  heroData?: ShownUnit;
  /** Size of the picture: 0 bust, 1 half body, 11 half body in the tavern. */
  resType?: number;
  isShowArmy?: number;
  isShowAddLevel?: boolean;
  isUseDefaultPotential?: boolean;
}
