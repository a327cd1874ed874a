import { ComPublicData } from '../../../core/ComPublicData';
import type { Messages } from '../../../proto/gen/messages';
import type { DetailRecord } from '../detail/detailRecords';

/** What a lord has that strengthens his heroes and troops. */
export interface LordDetails {
  playerlv: number;
  /** Texts by kind; 5 the picture book, 15 the military rank. */
  detailData: Readonly<Record<number, string>>;
  equipInfo: readonly Messages['ProtoSmithy.QuickEquip'][];
}

/** Another lord's hero. */
export class HeroShareUIDetailInfo extends ComPublicData implements LordDetails, DetailRecord {
  heroData: Messages['ProtoHero.HeroInfo'] | null = null;
  playerUid = 0;
  playerlv = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  heroYuan: NonNullable<DetailRecord['heroYuan']> = [];
  detailData: LordDetails['detailData'] = {};
  equipInfo: LordDetails['equipInfo'] = [];
}

/** Another lord's troops. */
export class CampShareUIDetailInfo extends ComPublicData implements LordDetails {
  resp: Messages['ProtoBarracks.SoldierInfo'] | null = null;
  playerlv = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  detailData: LordDetails['detailData'] = {};
  equipInfo: LordDetails['equipInfo'] = [];
}
