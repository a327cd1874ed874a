import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests, Wait } from '../core/Requests';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import type { CityCellData } from '../worldmap/CityCellData';
import { CityData } from '../worldmap/CityData';
import { CityState, Side, WarType } from '../worldmap/cityRules';
import { SECONDS_NEAR_CITY } from '../worldmap/npcAttackRules';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import type { CityWarDialog } from './war/CityWarDialog';
import { CityWarData, LINES, SkillEffect } from './war/CityWarData';
import { CityWarGroupData, DuelState } from './war/CityWarGroupData';
import { sideIn } from './war/crusadeWar';
import { GRIDS, inOrder, killsBeforeFatigue, nextGridOf, weakness, Party } from './war/lineRules';

const { API } = Proto;
const MS_BETWEEN_RANKINGS = 5000;
const SECONDS_PER_GRID = 1;
/** Key (`once`) and context of the request that loads a war again. */
const RELOADS = 'renews';
/** Value of `fire` that calls the members of the legion to a city. */
const CALL_LEGION = 1;
/** Side and battle line for `removeWaitLine`, which searches all of them. */
const ANY = 0;

/** Phase of an NPC attack on a city. From `SOON` on, players can join only the defenders. */
export enum NpcAttack {
  NONE,
  ALERT,
  SOON,
  FIGHTS,
  ENDS,
}

/**
 * Times in seconds. `TIME_CLEAN`: time before an NPC attack in which players cannot attack the city.
 * `TIME_AlERT_BEFORE_BATTLE`: time before `TIME_CLEAN` in which players are warned of the NPC attack.
 */
const CityWarConfig = { TIME_CLEAN: SECONDS_NEAR_CITY, TIME_AlERT_BEFORE_BATTLE: 300 };

/**
 * Lets the enemy move again who was in a duel with the group. Each battle line has only one duel, so this changes no
 * other enemy on the line.
 */
function releaseOpponent(war: CityWarData, group: CityWarGroupData): void {
  const enemies = war.groupDataArr.filter(({ atLine, party }) => atLine === group.atLine && party !== group.party);
  for (const enemy of enemies) enemy.state = DuelState.NO_DUEL;
}

/** Sends groups into city wars, and keeps the data of the war that the player has opened. */
export class CityWarLogic {
  static cityWarData: CityWarData | null = null;
  /** Side that the caller of `cityWarEnter` suggests to the player: 1 attack, 2 defence, -1 none. */
  static CityBt = -1;
  static PLAY_SPEED = 1;
  /** Milliseconds for each second of `showSec` (the length of a duel in the server's message) at normal speed. */
  static readonly TICK_TIME = 1000;
  static readonly GRID_NUM_LINE = GRIDS;
  /**
   * Positions of the three battle lines in pixels, set by `CityWarDialog`. `lineWidth`: width of one of the `GRIDS`
   * sections (grids) of a line.
   */
  static readonly lineX = [0, 0, 0];
  static readonly lineY = [0, 0, 0];
  static readonly lineWidth = [0, 0, 0];
  static readonly moveSpeed = [0, 0, 0];
  static cityWarRank: Reply<'ProtoCityWar_CityWarAtkNpcRankReq'> | null = null;
  private static rankingAskedAt = -Infinity;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, CityWarLogic, CityWarLogic.reloadAfterReconnect);
    GameEventManager.on(GameEventType.CITY_UPDATE, CityWarLogic, CityWarLogic.updateWarOfCity);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(CityWarLogic);
    CityWarLogic.cityWarData = null;
    CityWarLogic.CityBt = -1;
    CityWarLogic.PLAY_SPEED = 1;
    CityWarLogic.cityWarRank = null;
  }

  /** The war scene, if it is open. */
  private static get scene(): CityWarDialog | null {
    const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.CITY_WAR_DLG, false);
    return panel?.parent ? panel : null;
  }

  /**
   * Loads the war again after a reconnect: the server sends no pushes of the war until the client has entered it again.
   */
  private static reloadAfterReconnect(): void {
    const war = CityWarLogic.cityWarData;
    if (war && !war.guideState && CityWarLogic.scene) CityWarLogic.reloadWar(war.cityId, CityWarLogic.CityBt);
  }

  // Requests about city wars

  /** Enters the war for a city. `side`: the side that is suggested to the player, -1 for none. */
  static cityWarEnter(cityId: number, side = -1): void {
    CityWarLogic.requestWar(cityId, side, { once: cityId });
  }

  /** Loads the war on screen again, without an action of the player. Panels that cover the scene stay in front. */
  static reloadWar(cityId: number, side: number): void {
    // The player is already entering another war. Loading the old one again would lead him back to it.
    if (Requests.isOpen(API.ProtoCityWar_CityWarEnterReq)) return;
    // A key of its own: an unanswered reload must not stop the player from entering the war. `enterResp` recognises the
    // reply by the context.
    CityWarLogic.requestWar(cityId, side, { once: RELOADS, context: RELOADS });
  }

  /**
   * Requests the war for a city. The reply, in `enterResp`, shows the war. From now on the server applies the player's
   * orders to this war, so he must not give any in another war that is still on screen.
   */
  private static requestWar(cityId: number, side: number, options: { once: string | number; context?: string }): void {
    CityWarLogic.CityBt = side;
    const { scene } = CityWarLogic;
    const isOtherWarOnScreen = !!scene && CityWarLogic.cityWarData?.cityId !== cityId;
    if (isOtherWarOnScreen) ManageBasis.PanelManage.closePopupsOver(scene);
    const wait = isOtherWarOnScreen ? Wait.BLOCKED_INPUT : Wait.NOTHING;
    Requests.send(API.ProtoCityWar_CityWarEnterReq, { cityId }, { ...options, wait });
  }

  /**
   * Sends a group into the war that was entered last. If `groupUid` is 0, sends the heroes with the uids `heroStr`
   * instead. `side`: 1 attacks, 2 defends. `callsLegion`: `dispatchGroupResp` also calls the legion to the city.
   */
  static dispatchGroup(side: number, heroStr: string, groupUid = 0, callsLegion = false): void {
    const group = groupUid ? PlayerGroupsData.inst.getGroupsByUID(groupUid) : null;
    // The player had selected the group for a march on the field map, which it no longer makes.
    if (group && isAboutToMarch(group)) PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
    const troops = groupUid ? { groupUid } : { heroStr };
    Requests.send(
      API.ProtoCityWar_CityWarDispatchGroupReq,
      { patchType: side, ...troops },
      { once: groupUid || heroStr, context: { callsLegion } },
    );
  }

  /** Withdraws a group from its war. `groupUid`: uid of the group in the war (`nBattleUID`). */
  static retreatSingleGroup(groupUid: number): void {
    Requests.send(API.ProtoCityWar_CityWarRetreatSingleGroupReq, { groupUid }, { once: groupUid });
  }

  /** Requests the armies at a city. `asker`: the window that receives the reply. */
  static getCityArmyListReq(cityId: number, asker: object): void {
    Requests.send(API.ProtoCityWar_CityWarArmyListReq, { cityId }, { once: cityId, context: { cityId, asker } });
  }

  static sendCityWarGetOneCityInfo(cityId: number): void {
    Requests.send(API.ProtoCityWar_CityWarGetOneCityInfoReq, { cityId }, { once: cityId });
  }

  static sendCityWarGetMinNumReq(): void {
    Requests.send(API.ProtoCityWar_CityWarGetMinNumReq);
  }

  /**
   * Requests the ranking of an NPC attack. The open ranking calls this every second, so without `force` a request is
   * sent at most once in `MS_BETWEEN_RANKINGS`.
   */
  static cityWarAtkNpcRankReq(force = false): void {
    if (!force && timer.now - CityWarLogic.rankingAskedAt < MS_BETWEEN_RANKINGS) return;
    CityWarLogic.rankingAskedAt = timer.now;
    Requests.send(API.ProtoCityWar_CityWarAtkNpcRankReq);
  }

  /** Requests which of the player's groups are in which city wars. */
  static getPlayerDispatchGroup(type = 0): void {
    Requests.send(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, { type });
  }

  // Replies about city wars

  /** Shows the war that the player has entered, or the current state of the war on screen after a reload. */
  static enterResp(reply: Reply<'ProtoCityWar_CityWarEnterReq'>): void {
    const war = (CityWarLogic.cityWarData ??= new CityWarData());
    war.data = reply;
    CityWarLogic.updateHasBegun(war);
    // Gives each group its next grid.
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
    const { scene, CityBt: suggestedSide } = CityWarLogic;
    const isReload = Requests.answered === RELOADS;
    const isSceneOpen = !!scene?.visible;
    // A reload never opens the scene, because the player may have closed it meanwhile.
    if (isReload || isSceneOpen) scene?.refreshAll(war);
    else openPanel(PanelManageIdx.CITY_WAR_DLG, { cityData: war, citybt: suggestedSide });
  }

  /** The server has accepted the player's group in a war: the group now waits to enter a battle line. */
  static dispatchGroupResp(reply: Reply<'ProtoCityWar_CityWarDispatchGroupReq'>): void {
    const { cityId, patchType: side, line, groupUid, defId: leader } = reply;
    const city = CityData.inst.getCityInfo(cityId);
    if (city) joinWarFor(city, side);
    const request = Requests.answered as { callsLegion: boolean } | undefined;
    if (request?.callsLegion) LegionLogic.sendFire({ cityID: cityId, fire: CALL_LEGION });
    const war = CityWarLogic.cityWarData;
    const isOtherWarOnScreen = war?.cityId !== cityId;
    if (isOtherWarOnScreen) return;
    CityWarLogic.updateHasBegun(war);
    war.addWaitLine(side, line, groupUid, leader);
    // The scene updates the numbers of groups and the buttons.
    CityWarLogic.scene?.dipatchResp(side);
  }

  static recvHeroState(reply: Reply<'ProtoCityWar_CityWarGetHeroStateReq'>): void {
    CityWarLogic.scene?.orders.openDispatchPanel(reply);
  }

  /** A group has been withdrawn. `patchType`: the player's side in this war; 0 if no group of his is left there. */
  static retreatSingleGroupResp(reply: Reply<'ProtoCityWar_CityWarRetreatSingleGroupReq'>): void {
    const { cityId, patchType: side, groupUid } = reply;
    prompt(Text.TROOPS_WITHDRAWN);
    const city = CityData.inst.getCityInfo(cityId);
    if (city) city.m_nMyType = side;
    const war = CityWarLogic.cityWarData;
    if (war?.cityId === cityId) {
      war.myType = side;
      war.removeWaitLine(ANY, ANY, groupUid);
      CityWarLogic.scene?.retreatResp();
    }
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarRetreatSingleGroupReq, reply);
  }

  static recvArmyList(reply: Reply<'ProtoCityWar_CityWarArmyListReq'>): void {
    const question = Requests.answered as { cityId: number; asker: object } | undefined;
    if (question) GameEventManager.event(GameEventType.CITY_WAR_ARMY_INFO, [reply, question.cityId, question.asker]);
  }

  /** Updates only the war state of the city, because `CityData` already has its other data. */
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

  // Pushes about the war on screen. The tutorial's simulated war (`CityWarSim`) calls these methods too.

  /** A group that was waiting has entered a battle line. */
  static broadGroupAddResp({ groupInfo }: Reply<'ProtoCityWar_CityWarBroadGroupAddReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    const group = CityWarGroupData.of(groupInfo);
    war.removeWaitLine(ANY, ANY, group.uId);
    war.addGroup(group);
    CityWarLogic.refreshLineTarget(group.atLine);
    CityWarLogic.scene?.groupAdd(group);
  }

  /** The numbers of groups in the war have changed. `isBuff`: a skill has added groups, so the change is animated. */
  static broadGroupNumResp(push: Reply<'ProtoCityWar_CityWarBroadGroupNumReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    war.atkLeft = push.atkGroupNum;
    war.defLeft = push.defPlayerNum;
    war.defNpcLeft = push.defNpcGroupNum;
    const waitingAttackers = [push.atkGroupsStandby1, push.atkGroupsStandby2, push.atkGroupsStandby3];
    const waitingDefenders = [push.defGroupsStandby1, push.defGroupsStandby2, push.defGroupsStandby3];
    war.atkLines.forEach((line, i) => line.setnum(waitingAttackers[i], push.isBuff));
    war.defLines.forEach((line, i) => line.setnum(waitingDefenders[i], push.isBuff));
    CityWarLogic.scene?.head.numRefresh(war);
  }

  /**
   * Two groups begin a duel. Its result is already decided: the push contains their health after the duel, and the
   * group without health loses. `battleIds`: "attacker,defender".
   */
  static broadBattleShowResp(push: Reply<'ProtoCityWar_CityWarBroadBattleShowReq'>): void {
    const war = CityWarLogic.cityWarData;
    const uids = push.battleIds.split(',');
    const [attacker, defender] = uids.map((uid) => war?.getGroup(uid));
    if (uids.length !== 2 || !attacker || !defender) return;
    const grids = duelGrids(push.positionInfo);
    if (grids) [attacker.atGrid, defender.atGrid] = grids;
    // Both groups stay where they are if there is no next grid.
    attacker.nextGrid = defender.nextGrid = 0;
    attacker.hp = num(push.atkHp);
    defender.hp = num(push.defHp);
    beginDuel(attacker, defender, push.kills);
    beginDuel(defender, attacker, push.kills);
    CityWarLogic.scene?.battleShow(push.showSec, attacker, defender);
  }

  /** A duel is over. The loser leaves the battlefield, and the winner can move on. */
  static broadBattleResultResp(push: Reply<'ProtoCityWar_CityWarBroadBattleResultReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    const { winGroupUid, loseGroupUid, rewardStr } = push;
    const winner = war.getGroup(winGroupUid);
    const loser = war.getGroup(loseGroupUid);
    if (loser) war.removeGroup(loseGroupUid);
    if (winner) CityWarLogic.endDuelOf(winner, war);
    CityWarLogic.scene?.battleResult(winGroupUid, loseGroupUid, winner, loser, rewardStr);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarBroadBattleResultReq, push);
  }

  /** Lets the winner of a duel move on. From now on, the groups of his side move first on this battle line. */
  private static endDuelOf(winner: CityWarGroupData, war: CityWarData): void {
    winner.state = DuelState.NO_DUEL;
    war.lineFirstAtkArr[winner.atLine] = winner.party;
    const hasFallenToo = !winner.hp;
    if (hasFallenToo) war.removeGroup(winner.uId);
    CityWarLogic.refreshLineTarget(winner.atLine);
  }

  /** A group has left the battlefield without losing a duel, for example because its player has withdrawn it. */
  static broadRemoveGroupResp(push: Reply<'ProtoCityWar_CityWarBroadRemoveGroupReq'>): void {
    const war = CityWarLogic.cityWarData;
    const group = war?.getGroup(push.groupUid);
    if (!war || !group) return;
    // Gives the groups on this line their next grids.
    CityWarLogic.refreshLineTarget(group.atLine);
    war.removeGroup(push.groupUid);
    const wasFighting = group.state !== DuelState.NO_DUEL;
    if (wasFighting) releaseOpponent(war, group);
    CityWarLogic.scene?.removeGroup(push.groupUid);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarBroadRemoveGroupReq, push);
  }

  /** Groups of the automatic city war have arrived in cities or left them. */
  static recvBroadAutoChange({ citys }: Reply<'ProtoCityWar_CityWarBroadAutoChangeReq'>): void {
    for (const [cityId, change] of Object.entries(citys)) CityData.inst.getCityInfo(cityId)?.setAutoChange(change);
    GameEventManager.event(GameEventType.CITY_UPDATE, [0]);
    if (String(CityWarLogic.cityWarData?.cityId) in citys) CityWarLogic.scene?.guajiRefresh();
  }

  /** The war is over: closes its windows and shows the result. */
  static broadWarEndResp(push: Reply<'ProtoCityWar_CityWarBroadWarEndReq'>): void {
    const war = CityWarLogic.cityWarData;
    const city = CityData.inst.getCityInfo(war?.cityId ?? 0);
    const ownSide = war ? sideIn(war, city) : Side.NONE;
    if (war) Object.assign(war, { end: true, myType: ownSide });
    const { scene } = CityWarLogic;
    if (scene) ManageBasis.PanelManage.closePopupsOver(scene);
    const hasTakenPart = !!ownSide;
    const hasLeftScene = !scene;
    // A player who only watched the war and has left gets no result window.
    if (hasLeftScene && !hasTakenPart) return;
    openPanel(PanelManageIdx.CITY_WAR_RESULT, {
      data: push,
      // A copy, because `cityWarData` is reused when the player enters the next war.
      war: war && { ...war },
      cityLevel: city?.m_cityLevel ?? 0,
    });
  }

  /** Updates the skills that legions have used in the war on screen. */
  static recvPushCityTech(push: Reply<'ProtoCityWar_CityWarPushCityTechReq'>): void {
    const war = CityWarLogic.cityWarData;
    if (war?.cityId === push.cityId) war.updateSkills(push.cityTech);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarPushCityTechReq, push);
  }

  /** Shows the effect of a skill that a legion has used. The caller has already updated the skills of the war. */
  static skillUser(push: Reply<'ProtoFaction_FactionUseDayBuffReq'>): void {
    const { cityId, playerUid, factionId: legion, cBuffId: skill } = push;
    // `strMap` describes what the skill has changed, `reviveInfo` the groups that it has added on each battle line.
    const { strMap: changes, reviveInfo: reserves } = push;
    const { scene } = CityWarLogic;
    if (!scene || CityWarLogic.cityWarData?.cityId !== cityId) return;
    scene.legionUse(num(playerUid), skill, legion, changes);
    const hasReserves = Object.keys(reserves).length > 0;
    if (hasReserves) scene.skillEffPlay(SkillEffect.RESERVES, legion, reserves);
  }

  /** Updates the war on screen after its city has changed: the player's side, the attackers and the times. */
  static updateWarOfCity(cityId: number): void {
    const city = CityData.inst.getCityInfo(cityId);
    const war = CityWarLogic.cityWarData;
    if (war?.cityId !== cityId) return;
    const isTutorialWar = !!war.guideState;
    if (isTutorialWar) return;
    CityWarLogic.updateHasBegun(war);
    // The player may have joined or left the war in another window.
    if (!war.end) war.myType = sideIn(war, city);
    const isAttacked = !!city?.m_nWarType;
    if (isAttacked) CityWarLogic.updateAttack(war, city);
  }

  /**
   * Updates the attackers and the times. Not called when the war is over, because the result window still needs them.
   */
  private static updateAttack(war: CityWarData, city: CityCellData): void {
    war.warType = city.m_nWarType;
    CityWarLogic.updateTimes(war, city);
    war.atkName = attackerNameOf(city) || war.atkName;
  }

  /** Sets when the next phase of a war begins (`timeLeft`), and when its battle ends (`batEndTime`). */
  private static updateTimes(war: CityWarData, city: CityCellData): void {
    const isDeclared = city.m_nState === CityState.DECLARED;
    // `m_nAtkRemain` is 0 once the NPC army has arrived: keep the time of its arrival.
    war.timeLeft = isDeclared ? city.m_nStateParam : city.m_nAtkRemain || war.timeLeft;
    // A legion war without attackers ends at `m_nStateParam`, unless new attackers arrive.
    const isQuiet = city.m_nState === CityState.FOUGHT_FOR && !war.atkLeft && war.warType === WarType.LEGION;
    if (isQuiet && city.m_nStateParam > CharData.time) war.batEndTime = city.m_nStateParam;
  }

  private static updateHasBegun(war: CityWarData): void {
    war.hasBegun ||= (CityData.inst.getCityInfo(war.cityId)?.m_nState ?? 0) >= CityState.FOUGHT_FOR;
  }

  // Movement on the battle lines

  static getNextGrid(group: CityWarGroupData): number {
    return nextGridOf(group, CityWarLogic.cityWarData?.groupDataArr ?? []);
  }

  /** Sorts the groups of each battle line into the order in which they choose their next grids. */
  static sortActionOrder(): void {
    const war = CityWarLogic.cityWarData;
    if (!war) return;
    war.lineOrders = LINES.map((line) => {
      const groups = war.groupDataArr.filter((group) => group.atLine === line);
      const attackersMoveFirst = Number(war.lineFirstAtkArr[line]) === Party.ATTACK;
      return inOrder(groups, attackersMoveFirst);
    });
  }

  /** Assigns the next grid to each group on a battle line that has reached its previous one and is not fighting. */
  static refreshLineTarget(line: number): void {
    CityWarLogic.sortActionOrder();
    for (const group of CityWarLogic.cityWarData?.lineOrders[line] ?? [])
      if (!group.state && !group.nextGrid) group.nextGrid = CityWarLogic.getNextGrid(group);
  }

  /** Position of the centre of a grid, in pixels. Grids are numbered from 1. */
  static getGridX(grid: number, line: number): number {
    return CityWarLogic.lineX[line] + (grid - 0.5) * CityWarLogic.lineWidth[line];
  }

  /** Speed of the groups on a battle line, in pixels per millisecond. */
  static getFrameMoveSpeed(line: number): number {
    return CityWarLogic.lineWidth[line] / (1000 * SECONDS_PER_GRID);
  }

  static readonly getWeakByKills = weakness;

  /**
   * Phase of the NPC attack on a war's city. Before the NPCs arrive, players are first warned (`ALERT`). In the last
   * minutes (`SOON`), they can no longer attack the city themselves. `now`: server time in seconds.
   */
  static geNpcAtkState({ warType, timeLeft: arrival, cityId }: CityWarData, now: number): NpcAttack {
    if (warType !== WarType.NPC) return NpcAttack.NONE;
    const state = CityData.inst.getCityInfo(cityId)?.m_nState;
    if (state === CityState.ENDING) return NpcAttack.ENDS;
    if (state === CityState.FOUGHT_FOR) return NpcAttack.FIGHTS;
    const { TIME_CLEAN: secondsWithoutAttacks, TIME_AlERT_BEFORE_BATTLE: secondsOfWarning } = CityWarConfig;
    const secondsLeft = Math.ceil(arrival - now);
    if (secondsLeft <= secondsWithoutAttacks) return NpcAttack.SOON;
    return secondsLeft < secondsWithoutAttacks + secondsOfWarning ? NpcAttack.ALERT : NpcAttack.NONE;
  }
}

/** Whether the player has selected a group for a march on the field map, but the group is still at home. */
const isAboutToMarch = ({ nState, nStateSecond }: PlayerGroupsItemData): boolean =>
  nState === HeroState.NORMAL && nStateSecond !== HeroCityWarState.NORMAL;

/** The player takes a side in the war for a city. If he attacks a city at peace, the war begins. */
function joinWarFor(city: CityCellData, side: Side): void {
  city.m_nMyType = side;
  const beginsWar = city.m_nState === CityState.PEACE && side === Side.ATTACK;
  if (beginsWar) city.m_nState = CityState.FOUGHT_FOR;
}

/** Name of the NPC army or the legion that attacks a city. For a legion, `m_strAtkName` is its uid. */
function attackerNameOf({ m_nWarType, m_strAtkName }: CityCellData): string | undefined {
  if (m_nWarType === WarType.NPC) return m_strAtkName;
  return LegionData.getLegionSimpleInfo(Number(m_strAtkName))?.strName;
}

/**
 * Grids on which the attacker and the defender fight a duel, from the text "attacker's,defender's". Null if the text
 * does not contain two neighbouring grids of a battle line: then the groups stay where they are.
 */
function duelGrids(positionInfo: string): [number, number] | null {
  const [left, right, ...others] = positionInfo.split(',').map(Number);
  const areNeighbours = right - left === 1 && left >= 1 && right <= GRIDS;
  return areNeighbours && !others.length ? [left, right] : null;
}

/**
 * Marks a group as fighting. If the duel will defeat its opponent, also updates its victories, by which it tires.
 * `kills`: victories of the winner.
 */
function beginDuel(group: CityWarGroupData, opponent: CityWarGroupData, kills: number): void {
  const wins = !opponent.hp;
  if (wins) {
    group.kills = kills;
    if (group.kills > killsBeforeFatigue(group.cz)) group.incCz();
  }
  // A duel against a group that is not displayed is not shown either.
  group.state = opponent.nodisplay ? DuelState.NO_DUEL : DuelState.FIGHTS;
}
