/*
 * Decides for each building whether it shows a red dot, and tells a listener when that may have
 * changed. `hasRedDot` finds the building's function in a table and asks the game logic afresh on
 * each call, as no result is stored here. `onRedDotChange` registers one method for two fixed
 * lists, game events and message codes. Nothing in the code ties these lists to the table: a new
 * condition also needs its event or code there, or a displayed dot can stay outdated.
 */
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityShowType } from '../../activity/ActivityShowType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { Proto } from '../../proto/Proto';
import { TempleArtifactLogic } from '../../court/TempleArtifactLogic';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { LegionLogic } from '../../legion/LegionLogic';
import { InstanceListLogic } from '../../pve/InstanceListLogic';
import { ArenaLogic } from '../../pvp/arena/ArenaLogic';
import { InnLogic } from '../../recruit/InnLogic';
import { PubLogic } from '../../recruit/PubLogic';
import { ShopLogic } from '../../shop/ShopLogic';
import { TaxesLogic } from '../taxes/TaxesLogic';
import { BuildingId } from '../BuildingId';

const { API } = Proto;

/** For each building id, a function that returns whether the building needs the player's attention. */
const DOTS: Record<number, () => boolean> = {
  [BuildingId.BARRACKS]: () => HeroLogic.isArmyUp(),
  [BuildingId.TAX_OFFICE]: () => TaxesLogic.isShowRedDot(),
  [BuildingId.TEMPLE]: () => TempleArtifactLogic.getAllRedePoint(),
  // This check yields a number, unlike its neighbours, so the comparison with 0 turns it into the
  // boolean that the table requires.
  [BuildingId.ARENA]: () => ArenaLogic.isShowRedDot() > 0,
  [BuildingId.TAVERN]: () => PubLogic.isShowRedDot() || PubLogic.isFreeReward() || InnLogic.isShowRedDot(),
  [BuildingId.MARKET]: () => ShopLogic.isShowRedDot(),
  [BuildingId.LEGION_HALL]: () => LegionLogic.isShowRedDot(),
  // One activity with a red dot is enough; an empty list gives false.
  [BuildingId.FESTIVAL_GROUND]: () =>
    ActivityLogic.inst.getActionList(ActivityShowType.ACTIVITY).some((id) => ActivityLogic.isShowRedDot(id)),
  [BuildingId.WAR_CAMP]: () => InstanceListLogic.inst.isShowRedDot(),
};

/**
 * A building without an entry gives false: `DOTS[buildId]` is then undefined, `?.()` skips the
 * call and `??` supplies the value.
 */
export const hasRedDot = (buildId: number): boolean => DOTS[buildId]?.() ?? false;

/** Events and replies after which a red dot can change. */
const EVENTS = [
  E.PLAYER_LV_UPDATE,
  E.PUB_UPDATE,
  E.RED_DOT_UPDATE,
  E.INSTANCE_LIST_UPDATE,
  E.SHOP_UPDATE,
  E.BAG_UPDATE_FOR_BUILD,
  E.PANTHEON_BUY_TIMES,
  E.ARENA_SHOP_CLOSE,
  E.TAXESINFO_UPDATE,
  E.CAMP_ACTIVE,
  E.CAMP_SOLDIER_LEVEL,
  E.CAMP_SOLDIER_STAR,
  E.GROUPS_UPDATA,
  E.GODBEAST_REDPOINT_UPDATE,
  E.TEMPLE_ARTIFACT,
  E.INSTANCE_SURPLUS_COUNT_UPDATE,
  E.INSTANCE_WJSL_UPDATE,
  E.INSTANCE_YXYZ_UPDATE,
  E.INSTANCE_ZSXY_RED_UPDATE,
  E.INSTANCE_DFDJ_REDPOINT,
  E.REFRESH_MONSTER,
  E.ARENA_RANK_REFRESH,
];
const REPLIES = [
  API.ProtoCampaign_CampaignGetBuyCountReq,
  API.ProtoMission_MissionGetChallengeRawReq,
  API.ProtoMission_MissionChallengeRefreshReq,
  API.ProtoTemple_TempleGetTempleSeasonInfoReq,
  API.ProtoTemple_TempleBattleReq,
  API.ProtoPlayer_PlayerRecruitLevelInfoReq,
  API.ProtoWeapon_WeaponPushStoneInfoReq,
  API.ProtoClash_ClashGetRewardReq,
  API.ProtoClash_ClashGetBaseInfoReq,
  API.ProtoTemple_TempleGetTempleBaseInfoReq,
  API.ProtoTemple_TempleWorshipReq,
  API.ProtoTemple_TempleGetTempleRankInfoReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
  API.ProtoCampaign_CampaignArenaInfoReq,
];

/** Calls `method` whenever the red dot of any building may have changed. */
export function onRedDotChange(owner: object, method: () => void): void {
  // Nothing passed here tells the method which building is concerned, so the listener has to check
  // its buildings again.
  for (const type of EVENTS) GameEventManager.on(type, owner, method, []);
  for (const code of REPLIES) GameEventManager.onMsg(code, owner, method, []);
}
