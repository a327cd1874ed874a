import { ComPublicData } from '../../../core/ComPublicData';
import type { Messages } from '../../../generated/proto/messages';
import type { DetailRecord } from '../detail/detailRecords';

/** What a lord has that strengthens his heroes and troops. */
export class LordDetails extends ComPublicData {
  playerlv = 0;
  /** Texts by kind. */
  detailData: Readonly<Record<number, string>> = {};
  equipInfo: readonly Messages['ProtoSmithy.QuickEquip'][] = [];
  tacticalInfo: readonly Messages['ProtoTactical.TacticalInfo'][] = [];
  mountInfo?: Messages['ProtoHero.OtherPlayerMountInfo'] = undefined;
  templeInfo?: Messages['ProtoHero.OtherPlayerWeaponInfo'] = undefined;
  skillInfo?: Messages['ProtoHero.OtherPlayerFactionInfo'] = undefined;
  ministerPower?: Messages['ProtoHero.OtherMinisterPower'] = undefined;
}

/** Another lord's hero. */
export class HeroShareUIDetailInfo extends LordDetails implements DetailRecord {
  heroData: Messages['ProtoHero.HeroInfo'] | null = null;
  playerUid = 0;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
  heroYuan: NonNullable<DetailRecord['heroYuan']> = [];
  skChange: NonNullable<DetailRecord['skChange']> = {};
}

/** Another lord's troops. */
export class CampShareUIDetailInfo extends LordDetails {
  resp: Messages['ProtoBarracks.SoldierInfo'] | null = null;
  PropKey: DetailRecord['PropKey'] = null;
  InterPropKey: DetailRecord['InterPropKey'] = null;
}

/** The extra skill of somebody's god beast. */
export class SkillViewInfoData extends ComPublicData {
  star = 0;
  horseId = 0;
  skillId = 0;
}

/** A troop type, whether the player has it or not. */
export class CampShareUIData extends ComPublicData {
  id = 0;
  isPreview = false;
}
