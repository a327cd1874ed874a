import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { CityData } from '../worldmap/CityData';
import { CityState, WarType } from '../worldmap/cityRules';
import { NEAR_CITY } from '../worldmap/npcAttackRules';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import type { CityWarDialog } from './war/CityWarDialog';
import { CityWarData, LINES } from './war/CityWarData';
import { CityWarGroupData } from './war/CityWarGroupData';
import { sideIn } from './war/crusadeWar';
import { GRIDS, inOrder, killsBeforeFatigue, nextGridOf, weakness } from './war/lineRules';

const { API } = Proto;
const ATTACK = 1;
const RANKING_PAUSE = 5000;
const SECONDS_PER_GRID = 1;
const RALLIES = 'rallies';
const RENEWS = 'renews';

/** How near an attack of the land is. From `SOON` on nobody joins it. */
export enum NpcAttack {
  NONE,
  ALERT,
  SOON,
  FIGHTS,
  ENDS,
}

/** Seconds before an attack of the land: in the last of them nobody joins the attack any more. */
const CityWarConfig = { TIME_CLEAN: NEAR_CITY, TIME_AlERT_BEFORE_BATTLE: 300 };

/** Sends groups into the wars for cities, and keeps the war that the player looks at. */
export class CityWarLogic {
  static cityWarData: CityWarData | null = null;
  /** The side that the opener of the war suggests. */
  static CityBt = -1;
  static PLAY_SPEED = 1;
  /** A duel is shown for so many of these. */
  static readonly TICK_TIME = 1000;
  static readonly GRID_NUM_LINE = GRIDS;
  /** Where the lines are drawn; the scene sets them. */
  static readonly lineX = [0, 0, 0];
  static readonly lineY = [0, 0, 0];
  static readonly lineWidth = [0, 0, 0];
  static readonly moveSpeed = [0, 0, 0];
  static cityWarRank: Reply<'ProtoCityWar_CityWarAtkNpcRankReq'> | null = null;
  private static rankedAt = -Infinity;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, CityWarLogic, CityWarLogic.enterAgain);
    GameEventManager.on(GameEventType.CITY_UPDATE, CityWarLogic, CityWarLogic.cityState);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(CityWarLogic);
    CityWarLogic.cityWarData = null;
    CityWarLogic.CityBt = -1;
    CityWarLogic.PLAY_SPEED = 1;
    CityWarLogic.cityWarRank = null;
  }

  /** The scene, while it is open. */
  private static get scene(): CityWarDialog | null {
    const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.CITY_WAR_DLG, false);
    return panel?.parent ? panel : null;
  }

  /** A new line knows nothing of the war that is looked at. */
  private static enterAgain(): void {
    const war = CityWarLogic.cityWarData;
    if (war && !war.guideState && CityWarLogic.scene) CityWarLogic.cityWarEnter(war.cityId, CityWarLogic.CityBt, true);
  }

  // Requests

  /** `renews`: nobody has asked for it, the war that is shown is only brought up to date. */
  static cityWarEnter(cityId: number, side = -1, renews = false): void {
    // Nor does it lead back to that one from where the player is going.
    if (renews && Requests.isOpen(API.ProtoCityWar_CityWarEnterReq)) return;
    CityWarLogic.CityBt = side;
    const { scene } = CityWarLogic;
    const leaves = !!scene && CityWarLogic.cityWarData?.cityId !== cityId;
    // The server sends what is ordered from now on to the other war.
    if (leaves) ManageBasis.PanelManage.closePopupsOver(scene);
    const [once, context] = renews ? [RENEWS, RENEWS] : [cityId, undefined];
    Requests.send(API.ProtoCityWar_CityWarEnterReq, { cityId }, { once, wait: leaves ? 2 : 0, context });
  }

  /** Into the war that was entered last: a group, or heroes without one. Side 1 attacks, 2 defends. `rallies`: calls the legion there as soon as the group may go. */
  static dispatchGroup(side: number, heroStr: string, groupUid = 0, rallies = false): void {
    const group = groupUid ? PlayerGroupsData.inst.getGroupsByUID(groupUid) : null;
    if (group?.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.NORMAL)
      PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
    const body = groupUid ? { patchType: side, groupUid } : { patchType: side, heroStr };
    Requests.send(API.ProtoCityWar_CityWarDispatchGroupReq, body, {
      once: groupUid || heroStr,
      context: rallies && RALLIES,
    });
  }

  /** The number is that of the group's army there. */
  static retreatSingleGroup(groupUid: number): void {
    Requests.send(API.ProtoCityWar_CityWarRetreatSingleGroupReq, { groupUid }, { once: groupUid });
  }

  /** `asker`: the window that wants to know. */
  static getCityArmyListReq(cityId: number, asker: object): void {
    Requests.send(API.ProtoCityWar_CityWarArmyListReq, { cityId }, { once: cityId, context: { cityId, asker } });
  }

  static sendCityWarGetOneCityInfo(cityId: number): void {
    Requests.send(API.ProtoCityWar_CityWarGetOneCityInfoReq, { cityId }, { once: cityId });
  }

  static sendCityWarGetMinNumReq(): void {
    Requests.send(API.ProtoCityWar_CityWarGetMinNumReq);
  }

  /** The scene asks every second while the ranking is open. */
  static cityWarAtkNpcRankReq(force = false): void {
    if (!force && timer.now - CityWarLogic.rankedAt < RANKING_PAUSE) return;
    CityWarLogic.rankedAt = timer.now;
    Requests.send(API.ProtoCityWar_CityWarAtkNpcRankReq);
  }

  /** Asks which of the player's groups stand in which city wars. */
  static getPlayerDispatchGroup(type = 0): void {
    Requests.send(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, { type });
  }

  // Answers

  static enterResp(reply: Reply<'ProtoCityWar_CityWarEnterReq'>): void {
    const war = (CityWarLogic.cityWarData ??= new CityWarData());
    war.data = reply;
    CityWarLogic.noteBattle(war);
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
    const { scene } = CityWarLogic;
    const renews = Requests.answered === RENEWS;
    // Whoever follows a link sees the war in front of what has covered the last one.
    if (scene && (scene.visible || renews)) scene.refreshAll(war);
    else if (!renews) openPanel(PanelManageIdx.CITY_WAR_DLG, { cityData: war, citybt: CityWarLogic.CityBt });
  }

  static dispatchGroupResp(reply: Reply<'ProtoCityWar_CityWarDispatchGroupReq'>): void {
    const { cityId, patchType, line, groupUid, defId } = reply;
    const city = CityData.inst.getCityInfo(cityId);
    if (city) {
      city.m_nMyType = patchType;
      if (city.m_nState === CityState.PEACE && patchType === ATTACK) city.m_nState = CityState.FOUGHT_FOR;
    }
    if (Requests.answered === RALLIES) LegionLogic.sendFire({ cityID: cityId, fire: 1 });
    const war = CityWarLogic.cityWarData;
    if (war?.cityId !== cityId) return;
    CityWarLogic.noteBattle(war);
    war.addWaitLine(patchType, line, groupUid, defId);
    CityWarLogic.scene?.dipatchResp(patchType);
  }

  static recvHeroState(reply: Reply<'ProtoCityWar_CityWarGetHeroStateReq'>): void {
    CityWarLogic.scene?.openDispatchPanel(reply);
  }

  static retreatSingleGroupResp(reply: Reply<'ProtoCityWar_CityWarRetreatSingleGroupReq'>): void {
    const { cityId, patchType, groupUid } = reply;
    prompt(Text.TROOPS_WITHDRAWN);
    const city = CityData.inst.getCityInfo(cityId);
    if (city) city.m_nMyType = patchType;
    const war = CityWarLogic.cityWarData;
    if (war?.cityId === cityId) {
      war.myType = patchType;
      war.removeWaitLine(0, 0, groupUid);
      CityWarLogic.scene?.retreatResp();
    }
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarRetreatSingleGroupReq, reply);
  }

  static recvArmyList(reply: Reply<'ProtoCityWar_CityWarArmyListReq'>): void {
    const question = Requests.answered as { cityId: number; asker: object } | undefined;
    if (question) GameEventManager.event(GameEventType.CITY_WAR_ARMY_INFO, [reply, question.cityId, question.asker]);
  }

  /** The city itself was told before. */
  static recvOneCityInfo({ info }: Reply<'ProtoCityWar_CityWarGetOneCityInfoReq'>): void {
    const city = info && CityData.inst.getCityInfo(info.cityId);
    if (!city) return;
    city.initWarState(info);
    GameEventManager.event(GameEventType.CITY_UPDATE, info.cityId);
  }

  static recvMinNum({ cityId }: Reply<'ProtoCityWar_CityWarGetMinNumReq'>): void {
    GameEventManager.event(GameEventType.CITY_WAR_GET_MIN_NUM, [cityId]);
  }

  static recvAtkNpcRank(reply: Reply<'ProtoCityWar_CityWarAtkNpcRankReq'>): void {
    CityWarLogic.cityWarRank = reply;
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarAtkNpcRankReq, reply);
  }

  static recvPlayerDispatchGroup(reply: Reply<'ProtoCityWar_CityWarGetPlayerDispatchGroupReq'>): void {
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, reply);
  }

  // What happens in the war; the tutorial's own war comes here too

  static broadGroupAddResp({ groupInfo }: Reply<'ProtoCityWar_CityWarBroadGroupAddReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    const group = CityWarGroupData.of(groupInfo);
    war.removeWaitLine(0, 0, group.uId);
    war.addGroup(group);
    CityWarLogic.refreshLineTarget(group.atLine);
    CityWarLogic.scene?.groupAdd(group);
  }

  static broadGroupNumResp(push: Reply<'ProtoCityWar_CityWarBroadGroupNumReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    war.atkLeft = push.atkGroupNum;
    war.defLeft = push.defPlayerNum;
    war.defNpcLeft = push.defNpcGroupNum;
    const counts = (['atk', 'def'] as const).map((side) =>
      ([1, 2, 3] as const).map((line) => push[`${side}GroupsStandby${line}`]),
    );
    [war.atkLines, war.defLines].forEach((lines, side) =>
      lines.forEach((line, i) => line.setnum(counts[side][i], push.isBuff)),
    );
    CityWarLogic.scene?.numRefresh(war);
  }

  static broadBattleShowResp(push: Reply<'ProtoCityWar_CityWarBroadBattleShowReq'>): void {
    const war = CityWarLogic.cityWarData;
    const ids = push.battleIds.split(',');
    const [attacker, defender] = ids.map((uid) => war?.getGroup(uid));
    if (ids.length !== 2 || !attacker || !defender) return;
    // The server may have moved them where they meet, side by side.
    const [left, right, ...others] = push.positionInfo.split(',').map(Number);
    if (!others.length && right - left === 1 && left >= 1 && right <= GRIDS)
      [attacker.atGrid, defender.atGrid] = [left, right];
    attacker.nextGrid = defender.nextGrid = 0;
    attacker.hp = num(push.atkHp);
    defender.hp = num(push.defHp);
    for (const [group, other] of [
      [attacker, defender],
      [defender, attacker],
    ]) {
      if (!other.hp) {
        group.kills = push.kills;
        if (group.kills > killsBeforeFatigue(group.cz)) group.incCz();
      }
      group.state = other.nodisplay ? 0 : 1;
    }
    CityWarLogic.scene?.battleShow(push.showSec, attacker, defender);
  }

  static broadBattleResultResp(push: Reply<'ProtoCityWar_CityWarBroadBattleResultReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    const { winGroupUid, loseGroupUid, rewardStr } = push;
    const winner = war.getGroup(winGroupUid);
    const loser = war.getGroup(loseGroupUid);
    if (loser) war.removeGroup(loseGroupUid);
    if (winner) {
      winner.state = 0;
      // The winning side goes on first.
      war.lineFirstAtkArr[winner.atLine] = winner.party;
      if (!winner.hp) war.removeGroup(winGroupUid);
      CityWarLogic.refreshLineTarget(winner.atLine);
    }
    CityWarLogic.scene?.battleResult(winGroupUid, loseGroupUid, winner, loser, rewardStr);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarBroadBattleResultReq, push);
  }

  static broadRemoveGroupResp(push: Reply<'ProtoCityWar_CityWarBroadRemoveGroupReq'>): void {
    const war = CityWarLogic.cityWarData;
    const group = war?.getGroup(push.groupUid);
    if (!war || !group) return;
    CityWarLogic.refreshLineTarget(group.atLine);
    war.removeGroup(push.groupUid);
    // Whoever fought it goes on.
    if (group.state)
      for (const other of war.groupDataArr)
        if (other.atLine === group.atLine && other.party !== group.party) other.state = 0;
    CityWarLogic.scene?.removeGroup(push.groupUid);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarBroadRemoveGroupReq, push);
  }

  static recvBroadAutoChange({ citys }: Reply<'ProtoCityWar_CityWarBroadAutoChangeReq'>): void {
    for (const [cityId, change] of Object.entries(citys)) CityData.inst.getCityInfo(cityId)?.setAutoChange(change);
    GameEventManager.event(GameEventType.CITY_UPDATE, [0]);
    if (String(CityWarLogic.cityWarData?.cityId) in citys) CityWarLogic.scene?.guajiRefresh();
  }

  static broadWarEndResp(push: Reply<'ProtoCityWar_CityWarBroadWarEndReq'>): void {
    const war = CityWarLogic.cityWarData;
    const city = CityData.inst.getCityInfo(war?.cityId ?? 0);
    if (war) {
      war.end = true;
      war.myType = sideIn(war, city);
    }
    const { scene } = CityWarLogic;
    if (scene) ManageBasis.PanelManage.closePopupsOver(scene);
    // Whoever has only looked in and left need not hear of it.
    if (scene || war?.myType)
      openPanel(PanelManageIdx.CITY_WAR_RESULT, {
        data: push,
        war: war && { ...war },
        cityLevel: city?.m_cityLevel ?? 0,
      });
  }

  /** The skills of the legions in a war have changed. */
  static recvPushCityTech(push: Reply<'ProtoCityWar_CityWarPushCityTechReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (war?.cityId === push.cityId) war.learnSkills(push.cityTech);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarPushCityTechReq, push);
  }

  /** Somebody has used a skill; the war knows it already. */
  static skillUser({
    cityId,
    playerUid,
    cBuffId,
    factionId,
    strMap,
    reviveInfo,
  }: Reply<'ProtoFaction_FactionUseDayBuffReq'>): void {
    const { scene } = CityWarLogic;
    if (!scene || CityWarLogic.cityWarData?.cityId !== cityId) return;
    scene.legionUse(num(playerUid), cBuffId, factionId, strMap);
    if (Object.keys(reviveInfo).length) scene.skillEffPlay(2, factionId, reviveInfo);
  }

  /** A city has changed on the map; its war follows. */
  static cityState(cityId: number): void {
    const city = CityData.inst.getCityInfo(cityId);
    const war = CityWarLogic.cityWarData;
    if (war?.cityId !== cityId || war.guideState) return;
    CityWarLogic.noteBattle(war);
    // His groups may join while he looks at something else.
    if (!war.end) war.myType = sideIn(war, city);
    // The result still tells of the war that is over.
    if (!city?.m_nWarType) return;
    war.warType = city.m_nWarType;
    // Once the land's army is there, its hour still counts.
    war.timeLeft = city.m_nState === CityState.DECLARED ? city.m_nStateParam : city.m_nAtkRemain || war.timeLeft;
    // Without attackers a war of legions ends after a while, unless others come.
    const isQuiet = city.m_nState === CityState.FOUGHT_FOR && !war.atkLeft && war.warType === WarType.LEGION;
    if (isQuiet && city.m_nStateParam > CharData.time) war.batEndTime = city.m_nStateParam;
    const attacker =
      war.warType === WarType.NPC
        ? city.m_strAtkName
        : LegionData.getLegionSimpleInfo(Number(city.m_strAtkName))?.strName;
    if (attacker) war.atkName = attacker;
  }

  private static noteBattle(war: CityWarData): void {
    war.fought ||= (CityData.inst.getCityInfo(war.cityId)?.m_nState ?? 0) >= CityState.FOUGHT_FOR;
  }

  // The lines

  static getNextGrid(group: CityWarGroupData): number {
    return nextGridOf(group, CityWarLogic.cityWarData?.groupDataArr ?? []);
  }

  static sortActionOrder(): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    war.lineOrders = LINES.map((line) =>
      inOrder(
        war.groupDataArr.filter((group) => group.atLine === line),
        Number(war.lineFirstAtkArr[line] ?? -1) === 0,
      ),
    );
  }

  /** Gives the groups of a line who have reached their goals the next ones. */
  static refreshLineTarget(line: number): void {
    CityWarLogic.sortActionOrder();
    for (const group of CityWarLogic.cityWarData?.lineOrders[line] ?? [])
      if (!group.state && !group.nextGrid) group.nextGrid = CityWarLogic.getNextGrid(group);
  }

  static getGridX(grid: number, line: number): number {
    return CityWarLogic.lineX[line] + (grid - 0.5) * CityWarLogic.lineWidth[line];
  }

  /** In units a millisecond. */
  static getFrameMoveSpeed(line: number): number {
    return CityWarLogic.lineWidth[line] / (1000 * SECONDS_PER_GRID);
  }

  static readonly getWeakByKills = weakness;

  static geNpcAtkState({ warType, timeLeft, cityId }: CityWarData, now: number): NpcAttack {
    if (warType !== WarType.NPC) return NpcAttack.NONE;
    const state = CityData.inst.getCityInfo(cityId)?.m_nState;
    if (state === CityState.ENDING) return NpcAttack.ENDS;
    if (state === CityState.FOUGHT_FOR) return NpcAttack.FIGHTS;
    const left = Math.ceil(timeLeft - now);
    if (left <= CityWarConfig.TIME_CLEAN) return NpcAttack.SOON;
    return left < CityWarConfig.TIME_CLEAN + CityWarConfig.TIME_AlERT_BEFORE_BATTLE ? NpcAttack.ALERT : NpcAttack.NONE;
  }
}
