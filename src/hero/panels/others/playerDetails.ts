import { ComPublicData } from '../../../core/ComPublicData';
import type { Messages } from '../../../generated/proto/messages';
import type { DetailRecord } from '../detail/detailRecords';

/** Everything that strengthens the heroes and troops of another player. */
export class PlayerDetails extends ComPublicData {
  playerlv = 0;
  /** Texts of the sections, by the section numbers `Entry`. */
  detailData: Readonly<Record<number, string>> = {};
  equipInfo: readonly Messages['ProtoSmithy.QuickEquip'][] = [];
  tacticalInfo: readonly Messages['ProtoTactical.TacticalInfo'][] = [];
  mountInfo?: Messages['ProtoHero.OtherPlayerMountInfo'] = undefined;
  templeInfo?: Messages['ProtoHero.OtherPlayerWeaponInfo'] = undefined;
  skillInfo?: Messages['ProtoHero.OtherPlayerFactionInfo'] = undefined;
  ministerPower?: Messages['ProtoHero.OtherMinisterPower'] = undefined;
}

/** A hero of another player. */
export class HeroShareUIDetailInfo extends PlayerDetails implements DetailRecord {
  heroData: Messages['ProtoHero.HeroInfo'] | null = null;
  playerUid = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  heroYuan: NonNullable<DetailRecord['heroYuan']> = [];
  skChange: NonNullable<DetailRecord['skChange']> = {};
}

/** A troop type of another player. */
export class CampShareUIDetailInfo extends PlayerDetails {
  resp: Messages['ProtoBarracks.SoldierInfo'] | null = null;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
}

/** The extra skill of a god beast, and the beast's star. */
export class SkillViewInfoData extends ComPublicData {
  star = 0;
  horseId = 0;
  skillId = 0;
}

/** A troop type. The player need not own it. */
export class CampShareUIData extends ComPublicData {
  id = 0;
  isPreview = false;
}
