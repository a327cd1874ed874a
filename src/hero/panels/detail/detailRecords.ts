import { ComPublicData } from '../../../core/ComPublicData';
import type { Messages } from '../../../generated/proto/messages';
import type { HeroData } from '../../heroes/HeroData';

/** A hero in the form that the detail windows show. He may belong to another player. */
export type ShownHero = ReturnType<HeroData['getHeroData']>;

/** Value of `shareType`: `id` names the hero to show. */
const HERO_BY_ID = 1;

/** The hero to show: `id` names a hero of the hero table, `heroData` describes another player's hero. */
export interface DetailRecord extends Partial<ComPublicData> {
  id?: number;
  /** 1 if `id` names the hero, 0 if `heroData` describes him. */
  shareType?: number;
  /** Whether the hero is shown with all levels at their maximum. */
  isMax?: boolean;
  /** Whether the tavern has opened the window. */
  isPub?: boolean;
  heroData?: Messages['ProtoHero.HeroInfo'] | null;
  /** Names of the attributes whose values `heroData` contains, in the same order. */
  PropKey?: readonly string[] | null;
  InterPropKey?: readonly string[] | null;
  /** The other heroes with whom the shown hero has bonds. */
  heroYuan?: readonly Messages['ProtoTactical.HeroInfo'][];
  /** Ids of the skills that the hero uses by exchange with other heroes, by the position of the skill. */
  skChange?: Record<number, number | string>;
}

/** Whether a record describes another player's hero. Other records name a hero of the hero table. */
export const isOtherPlayersHero = ({ shareType }: DetailRecord): boolean => !shareType;

/**
 * Data of one section in a window about a hero: his attributes, the number of the section, and the settings of all
 * sections.
 */
export class HeroDetailInfos extends ComPublicData {
  constructor(
    readonly addInfo: { attributes: Record<string, number> },
    readonly key: number,
    readonly nameStr: readonly string[],
  ) {
    super();
  }
}

export class HeroShareUIData extends ComPublicData implements DetailRecord {
  id = 0;
  shareType = HERO_BY_ID;
  isMax = false;
  isPub = false;
  /** Whether the window sells souls of the hero for the activity `activityId`. */
  activity = false;
  activityId = 0;
  gatherHeroId = 0;
  heroData: DetailRecord['heroData'] = null;
  playerlv = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  heroYuan: NonNullable<DetailRecord['heroYuan']> = [];
}
