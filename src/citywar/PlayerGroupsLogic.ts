import { cleanName } from '../core/cleanName';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { placeOfGroup } from '../hero/teams/HeroTeamParam';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { AutoState } from './AutoState';
import { dispatchNews, endNews, type News, warNews } from './groupNews';
import type { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsAutoInfo } from './PlayerGroupsAutoInfo';
import { PlayerGroupsData } from './PlayerGroupsData';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { skipLesson } from './autoLessons';

const { API } = Proto;
const DISMISS_TEXT = 109015;
const DISMISSED_TEXT = 109006;
const STARTED_TEXT = 109029;
const NOT_STARTED_TEXT = 109095;
const ACCEPTED = 1;
const SECONDS_BETWEEN_PROMPTS = 2;
const LONGEST_JOURNAL = 200;

/** Which groups `sendRecallQHMarch` recalls from the field map. */
export enum FieldRecall {
  GIVEN_GROUPS = 1,
  WHOLE_DISPATCH = 2,
}

/**
 * Sends the player's orders for his troop groups, and handles the replies (`recv…`). `PlayerGroupsData` stores the
 * groups.
 *
 * The server also sends every change of a group by itself (`recvGroupsUpdateGroupsReq`), so many replies contain
 * nothing to store. In an automatic dispatch, groups go to city wars or to the field map again and again, without the
 * player. He learns about them by prompts, which `ShowAutoPrompt` shows one after the other.
 */
export class PlayerGroupsLogic {
  /** Prompts about automatic dispatches that are still to be shown. */
  static AutoPromptArr: News[] = [];
  /** Server time in seconds at which the last prompt from `AutoPromptArr` was shown. */
  static AutoPromptShowTime = 0;

  /** Reloads the groups when the field map reopens, because marches may have changed while it was closed. */
  static receiveLogin(): void {
    GameEventManager.on(
      GameEventType.RMAP_MAINTAIN_STATE_OPEN,
      PlayerGroupsLogic,
      PlayerGroupsLogic.sendGroupsGetAllGroupsReq,
    );
  }

  static clearData(): void {
    PlayerGroupsLogic.AutoPromptArr = [];
    PlayerGroupsLogic.AutoPromptShowTime = 0;
    timer.clearAll(PlayerGroupsLogic);
    GameEventManager.offAllCaller(PlayerGroupsLogic);
  }

  static sendGroupsGetAllGroupsReq(): void {
    Requests.send(API.ProtoGroups_GroupsGetAllGroupsReq);
  }

  static recvGroupsGetAllGroupsReq(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    PlayerGroupsData.inst.setAllGroups(reply);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsGetAllGroupsReq, reply);
  }

  static sendGroupsUpdateGroupsReq(): void {
    Requests.send(API.ProtoGroups_GroupsUpdateGroupsReq);
  }

  /**
   * Updates groups, whenever the server sends changes, and tells the player what has happened to them. The news is
   * found by comparing each group with its update.
   */
  static recvGroupsUpdateGroupsReq({ playerGroups }: Reply<'ProtoGroups_GroupsUpdateGroupsReq'>): void {
    const { inst } = PlayerGroupsData;
    const isWatchingWar = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.CITY_WAR_DLG);
    const isTroopWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FORCE_MAIN);
    // The player gets only one prompt, even if several groups begin to fight.
    let fightText: TextId = 0;
    for (const update of Object.values(playerGroups)) {
      const group = inst.mapGroups.get(update.uid) ?? null;
      if (isWatchingWar) fightText ||= warNews(group, update);
      // The player always learns that an automatic dispatch has ended. He learns where its groups go only while the
      // troop window is open.
      const isLastInDispatch = !!group && inst.getAutoGroupsArr(group.autoInfo.autoState).length === 1;
      PlayerGroupsLogic.AutoPromptArr.push(...endNews(group, update, isLastInDispatch));
      if (isTroopWindowOpen) PlayerGroupsLogic.AutoPromptArr.push(...dispatchNews(group, update));
      inst.put(update);
    }
    if (fightText) prompt(fightText);
    PlayerGroupsLogic.ShowAutoPrompt();
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /**
   * Changes a group, or forms a new one if `groupUid` is 0. `heroUids`: uids in the order of the positions in the
   * group, -1 for an empty position.
   */
  static sendGroupsAddGroupReq(groupUid: number, name: string, heroUids: readonly (number | string)[]): void {
    SentTexts.send(
      API.ProtoGroups_GroupsAddGroupReq,
      { groupUid, name: cleanName(name), heroStr: heroUids.join(',') },
      { place: placeOfGroup(groupUid), text: [name, ...heroUids], once: groupUid },
    );
  }

  static recvGroupsAddGroupReq({ playerGroups }: Reply<'ProtoGroups_GroupsAddGroupReq'>): void {
    if (playerGroups) PlayerGroupsData.inst.put(playerGroups);
    SentTexts.confirmSent();
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
    guideDone();
  }

  /**
   * Dismisses groups (`uids` separated by commas). Asks the player first, unless `confirm` is false. If one of the
   * groups is in the war for `cityId`, that war is entered first.
   */
  static sendGroupsDismissGroupsReq(uids: number | string, cityId = 0, confirm = true): void {
    if (confirm) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GROUPS_DISMISS,
        content: TemplateReader.getLanguageById(DISMISS_TEXT),
        okHandler: Callback.of(PlayerGroupsLogic, PlayerGroupsLogic.sendGroupsDismissGroupsReq, [uids, cityId, false]),
      });
      return;
    }
    const groupUids = String(uids).split(',').map(Number);
    const isInWar = (uid: number) => {
      const group = PlayerGroupsData.inst.getGroupsByUID(uid);
      return group?.nState === HeroState.CITY_WAR && group.getCityID() === cityId;
    };
    const isAnyInWar = cityId > 0 && groupUids.some(isInWar);
    if (isAnyInWar) ManageBasis.classes.CityWarLogic.cityWarEnter(cityId);
    Requests.send(API.ProtoGroups_GroupsDismissGroupsReq, { uids: groupUids }, { once: String(uids) });
  }

  static recvGroupsDismissGroupsReq({ uids }: Reply<'ProtoGroups_GroupsDismissGroupsReq'>): void {
    prompt(DISMISSED_TEXT);
    for (const uid of uids) PlayerGroupsData.inst.mapGroups.delete(uid);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /**
   * Reports to the server that a group is about to march. The client changes the state of a group at home without
   * waiting for the reply: the server handles messages in order, so it knows the state before the next order.
   */
  static sendGroupsStatusReq(groupUid: number, secstate: HeroCityWarState): void {
    const isSent = Requests.send(API.ProtoGroups_GroupsResetGroupsStatusReq, { groupUid, secstate });
    const group = PlayerGroupsData.inst.getGroupsByUID(groupUid);
    if (isSent && group?.nState === HeroState.NORMAL)
      Object.assign(group, { nStateSecond: secstate, changeTime: CharData.time });
  }

  /** Nothing to do: `recvGroupsUpdateGroupsReq` has already updated the group. */
  static recvGroupsStatusResp(): void {}

  /** Requests the heroes of a march. The march can belong to another player. */
  static sendGroupsGetHeroInfo(playerUid: number | string, heroUidStr: string): void {
    Requests.send(API.ProtoGroups_GroupsGetHeroInfoReq, { playerUid, heroUidStr });
  }

  static recvGroupsGetHeroInfo(reply: Reply<'ProtoGroups_GroupsGetHeroInfoReq'>): void {
    GameEventManager.eventMsg(API.ProtoGroups_GroupsGetHeroInfoReq, reply);
  }

  /** Sets the phantom cards (skins) with which other players see the hero and the soldiers of a group; 0 for none. */
  static sendUpdatePhantomId(uid: number, heroShowPhathomId: number, armyShowPhathomId: number): void {
    Requests.send(
      API.ProtoGroups_GroupsUpdateShowPhantomBodyReq,
      { uid, heroShowPhathomId, armyShowPhathomId },
      { once: uid },
    );
  }

  static recvUpdatePhantomId({ playerGroups }: Reply<'ProtoGroups_GroupsUpdateShowPhantomBodyReq'>): void {
    if (playerGroups && PlayerGroupsData.inst.getGroupsByUID(playerGroups.uid)) PlayerGroupsData.inst.put(playerGroups);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /** Recalls a group from a city war. */
  static sendRecallCityWarIng(groupUid: number): void {
    Requests.send(API.ProtoGroups_GroupsSetBackReq, { groupUid }, { once: groupUid });
  }

  static recvRecallCityWarIng(reply: Reply<'ProtoGroups_GroupsSetBackReq'>): void {
    GameEventManager.eventMsg(API.ProtoGroups_GroupsSetBackReq, reply);
  }

  static sendCityDefNumCheck(cityIds: readonly number[]): void {
    Requests.send(API.ProtoGroups_GroupsCityDefNumCheckReq, { cityIds: [...cityIds] });
  }

  static recvCityDefNumCheck({ cityIds }: Reply<'ProtoGroups_GroupsCityDefNumCheckReq'>): void {
    GameEventManager.eventMsg(API.ProtoGroups_GroupsCityDefNumCheckReq, cityIds);
  }

  // Automatic dispatches

  /**
   * Starts or changes an automatic dispatch. `hidePanel`: the window that sets up the dispatch closes when the server
   * has accepted it. `settings` must come from `PlayerGroupsAutoInfo.create`, because this function returns the object
   * to the pool of reusable objects.
   */
  static sendAutoCitySetReq(groupUids: readonly number[], settings: PlayerGroupsAutoInfo, hidePanel = true): void {
    const { autoState, delGroupUids: cancelledUids } = settings;
    if (autoState === AutoState.RMAP && isFieldMapClosed()) return;
    const isForCities = autoState === AutoState.CITY;
    Requests.send(
      isForCities ? API.ProtoGroups_GroupsAutoCitySetReq : API.ProtoGroups_GroupsAutoQHSetReq,
      { groupUids: [...groupUids], delGroupUids: [...cancelledUids], groupSet: ordersIn(settings) },
      // `recvAutoCitySetResp` reads `hidePanel` from the request.
      { once: true, context: hidePanel },
    );
    // A player who starts a dispatch himself no longer needs the tutorial about it.
    skipLesson(isForCities);
    settings.recover();
  }

  /** Tells the player whether his automatic dispatch has started. */
  static recvAutoCitySetResp({ result }: Reply<'ProtoGroups_GroupsAutoCitySetReq'>): void {
    if (result !== ACCEPTED) {
      PlayerGroupsLogic.AutoPromptArr.push([NOT_STARTED_TEXT]);
      PlayerGroupsLogic.ShowAutoPrompt();
      GameEventManager.event(GameEventType.FORCE_AUTO_FAILURE);
      return;
    }
    // The parameter `hidePanel` of `sendAutoCitySetReq`. False if the player has only removed a city from the orders.
    const isStart = !!Requests.answered;
    if (isStart) PlayerGroupsLogic.AutoPromptArr.push([STARTED_TEXT]);
    PlayerGroupsLogic.ShowAutoPrompt();
    if (isStart) {
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.FORCE_AUTO_RMap);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.FORCE_AUTO_CITY);
    }
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  static sendCancelAutoGroupsReq(groupUids: readonly number[]): void {
    Requests.send(
      API.ProtoGroups_GroupsCancelAutoGroupsReq,
      { groupUids: [...groupUids] },
      { once: groupUids.join(',') },
    );
  }

  static recvCancelAutoGroupsResp({ groupUids }: Reply<'ProtoGroups_GroupsCancelAutoGroupsReq'>): void {
    for (const uid of groupUids) PlayerGroupsData.inst.mapGroups.get(uid)?.autoInfo.clearData();
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /** Recalls groups from the field map. `type`: a `FieldRecall`. */
  static sendRecallQHMarch(groupUids: readonly number[], type = 0): void {
    if (isFieldMapClosed()) return;
    Requests.send(
      API.ProtoGroups_GroupsRecallQHMarchReq,
      { groupUids: [...groupUids], type },
      { once: groupUids.join(',') },
    );
  }

  static recvRecallQHMarchResp({ laugId }: Reply<'ProtoGroups_GroupsRecallQHMarchReq'>): void {
    if (laugId) prompt(laugId as TextId);
  }

  /** Extends an automatic dispatch to its longest duration. */
  static sendMaxTimesReq(type: AutoState): void {
    Requests.send(API.ProtoGroups_GroupsMaxTimesReq, { type }, { once: type });
  }

  /** Nothing to do: `recvGroupsUpdateGroupsReq` has already updated the groups. */
  static recvMaxTimesResp(): void {}

  /**
   * Claims the rewards of an automatic dispatch. `fromCityWar`: the player had to claim them before he could set up an
   * automatic city war, so this window opens afterwards.
   */
  static sendReceiveAutoGroupAwardReq(type: AutoState, fromCityWar = false): void {
    Requests.send(API.ProtoGroups_GroupsReceiveAutoGroupAwardReq, { type }, { once: type, context: { fromCityWar } });
  }

  /** Shows the claimed rewards of an automatic dispatch. */
  static recvReceiveAutoGroupAwardResp(reply: Reply<'ProtoGroups_GroupsReceiveAutoGroupAwardReq'>): void {
    // The player wanted to set up an automatic city war, for which he first had to claim these rewards.
    const wantsCityWar = (Requests.answered as { fromCityWar: boolean } | undefined)?.fromCityWar;
    const reopenSetup = () => openPanel(PanelManageIdx.FORCE_AUTO_CITY, { isPanelBack: true });
    showRewards(reply.rewards, { cHandler: wantsCityWar ? Callback.of(null, reopenSetup) : null });
    PlayerGroupsData.removeRewards(reply.type);

    // After a claim, new rewards get no red dot for some time. One second after this time, the red dots are updated.
    const pause = reply.type === AutoState.CITY ? Setting.CITY_CLAIM_PAUSE : Setting.FIELD_CLAIM_PAUSE;
    const msToUpdate = 1000 * (numberSetting(pause) + 1);
    // The timer of an earlier claim, perhaps of the other dispatch, keeps running.
    const replacesTimer = false;
    timer.once(msToUpdate, PlayerGroupsLogic, PlayerGroupsLogic.AwardRedPointUp, [], replacesTimer);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsReceiveAutoGroupAwardReq, reply);
  }

  /** Called some seconds after a claim. From then on red dots show new rewards again. */
  static AwardRedPointUp(): void {
    GameEventManager.eventMsg(API.ProtoGroups_GroupsReceiveAutoGroupAwardReq);
  }

  /**
   * Called when the rewards of the automatic dispatches have changed: those that the player can claim, or those that
   * the current marches on the field map will bring.
   */
  static recvUpdateAutoInfoResp(push: Reply<'ProtoGroups_GroupsUpdateAutoInfoReq'>): void {
    PlayerGroupsData.updateRewards(push);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsUpdateAutoInfoReq, push);
    GameEventManager.event(GameEventType.EVENT_UPDATE_FORCE_BUTTON);
  }

  /** Adds an entry to the journal of an automatic dispatch. */
  static recvAddAutoLogResp(push: Reply<'ProtoGroups_GroupsAddAutoLogReq'>): void {
    const { type, log } = push;
    if (log && type === AutoState.CITY) PlayerGroupsData.AutoCWLog.unshift(log);
    if (log && type === AutoState.RMAP) PlayerGroupsData.AutoQHLog.unshift(log);
    for (const lines of [PlayerGroupsData.AutoCWLog, PlayerGroupsData.AutoQHLog]) lines.splice(LONGEST_JOURNAL);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsAddAutoLogReq, push);
  }

  /** Shows the waiting prompts one after the other: at the same time they would cover each other. */
  static ShowAutoPrompt(): void {
    const { ShowAutoPrompt, AutoPromptArr } = PlayerGroupsLogic;
    timer.clear(PlayerGroupsLogic, ShowAutoPrompt);
    if (!AutoPromptArr.length) return;
    let secondsToNext = PlayerGroupsLogic.AutoPromptShowTime + SECONDS_BETWEEN_PROMPTS - CharData.time;
    if (secondsToNext <= 0) {
      prompt(...AutoPromptArr.shift()!);
      PlayerGroupsLogic.AutoPromptShowTime = CharData.time;
      secondsToNext = SECONDS_BETWEEN_PROMPTS;
    }
    timer.once(1000 * secondsToNext, PlayerGroupsLogic, ShowAutoPrompt);
  }
}

/** The orders for an automatic dispatch, in the form in which the server expects them. */
function ordersIn({ autoNum, autoState, autoCityInfo, autoQHInfo }: PlayerGroupsAutoInfo) {
  const { fireSet, havePlayerSet, playerMinSet, cityIds } = autoCityInfo;
  const { monsterLvStr, resourceLvStr, resourceStr, failContinue } = autoQHInfo;
  // `autoNum` is the length of the dispatch, in minutes for city wars and in marches for the field map.
  const length = { num: autoNum, maxnum: autoNum };
  return autoState === AutoState.CITY
    ? { ...length, autoState, citySet: { fireSet, havePlayerSet, playerMinSet, cityIds: [...cityIds] } }
    : { ...length, autoState, qhSet: { monsterLvStr, resourceLvStr, resourceStr, failContinue } };
}

/** Whether the field map is closed. If so, a prompt tells the player. */
function isFieldMapClosed(): boolean {
  const isClosed = !CharData.RMapStatus;
  if (isClosed) prompt(Text.MAP_CLOSED);
  return isClosed;
}
