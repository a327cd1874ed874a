import type { Messages } from '../generated/proto/messages';
import type { BattleSetup, CampaignBatBaseInfo, CampaignHeroAndArmyInfo, HeroBattleInfo } from './sim/types';

export type SetupMessage = Messages['ProtoCampaign.CampaignBatValidResp'];

function numbers(map: Record<string, bigint | number>): Record<string, number> {
  return Object.fromEntries(Object.entries(map).map(([name, value]) => [name, Number(value)]));
}

/** Converts a hero or a troop. */
function unitInfo(info: Messages['ProtoCampaign.HeroBattleInfo']): HeroBattleInfo {
  const { defId, lv, star, rank, talent, avgSkLv, name, isChief, qua } = info;
  return {
    defId,
    lv,
    star,
    rank,
    talent,
    avgSkLv,
    name,
    isChief,
    qua,
    heroUid: String(info.heroUid),
    power: Number(info.power),
    skill: numbers(info.skill),
    props: numbers(info.props),
    battleBaseProps: numbers(info.battleBaseProps),
  };
}

/** Converts a place of the formation: a hero and his troop. Places without a hero are left out. */
function placeInfo({
  heroInfo,
  armyInfo,
  pos,
}: Messages['ProtoCampaign.CampaignHeroAndArmyInfo']): CampaignHeroAndArmyInfo[] {
  if (!heroInfo) return [];
  return [{ pos, heroInfo: unitInfo(heroInfo), ...(armyInfo ? { armyInfo: unitInfo(armyInfo) } : {}) }];
}

/** Converts what belongs to a whole side: its player, drum, mount, weapon and so on (`baseMap`). */
function baseInfo(base: Messages['ProtoCampaign.CampaignBatBaseInfo']): CampaignBatBaseInfo {
  const { icon, zhanguLv, isPlayer, boomLv, cardshow, speProps, armyNum, homeLv } = base;
  const specialUnits = Object.entries(base.baseMap).map(([type, { idStr, skills, intMap }]) => [
    type,
    { idStr, skills: numbers(skills), intMap: numbers(intMap) },
  ]);
  return {
    icon,
    zhanguLv,
    isPlayer,
    boomLv,
    cardshow,
    speProps,
    armyNum,
    homeLv,
    playerUid: String(base.playerUid),
    // A missing `dmgRate` means full damage, but 0 means no damage. So a missing value must stay undefined.
    dmgRate: Object.hasOwn(base, 'dmgRate') ? base.dmgRate : undefined,
    baseMap: Object.fromEntries(specialUnits),
  };
}

/** Converts the server's message for the battle engine: ids become texts, all other values numbers. */
export function battleSetup(message: SetupMessage): BattleSetup {
  const { groupInfo } = message;
  return {
    type: message.type,
    instId: message.instId,
    rands: [...message.rands],
    atkInfos: message.atkInfos.flatMap(placeInfo),
    defInfos: message.defInfos.flatMap(placeInfo),
    mapId: message.mapId,
    atkBaseArr: message.atkBaseArr.map(baseInfo),
    defBaseArr: message.defBaseArr.map(baseInfo),
    ...(groupInfo && groupInfo.atkGroupNum.length > 0 ? { groupInfo } : {}),
    mask: message.mask,
    battleStr: message.battleStr,
    limitif: message.limitif,
    oriPlayer: String(message.oriPlayer),
  };
}
