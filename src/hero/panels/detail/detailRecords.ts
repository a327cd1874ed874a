import { ComPublicData } from '../../../core/ComPublicData';
import type { Messages } from '../../../generated/proto/messages';
import type { HeroData } from '../../heroes/HeroData';

/** A hero as the detail sections show him, the player's own or not. */
export type ShownHero = ReturnType<HeroData['getHeroData']>;

/** A hero by his row of the table, or the record of another player's hero. */
export interface DetailRecord extends Partial<ComPublicData> {
  id?: number;
  /** 1: `id` names him. */
  shareType?: number;
  /** At the end of every track. */
  isMax?: boolean;
  /** Opened from the tavern. */
  isPub?: boolean;
  heroData?: Messages['ProtoHero.HeroInfo'] | null;
  /** Which attributes the values of `heroData` belong to. */
  PropKey?: readonly string[] | null;
  InterPropKey?: readonly string[] | null;
  /** The companions of his bonds. */
  heroYuan?: readonly Messages['ProtoTactical.HeroInfo'][];
  /** Skills that others lend him, by place. */
  skChange?: Record<number, number | string>;
}

/** One section of several: the hero it lists, its place, and the entries that name them all. */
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
  shareType = 1;
  isMax = false;
  isPub = false;
  /** Offers souls of the hero, as this activity sells them. */
  activity = false;
  activityId = 0;
  gatherHeroId = 0;
  heroData: DetailRecord['heroData'] = null;
  playerlv = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  heroYuan: NonNullable<DetailRecord['heroYuan']> = [];
}
