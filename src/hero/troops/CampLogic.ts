import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { currentGuideStep, guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { type Body, type Code, NO_ANSWER, Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { CampData } from './CampData';
import { HeroData } from '../heroes/HeroData';
import { LAST_AWAKENING_STEP } from '../heroes/rules';
import { compareLocks, repeatLocks, takeNewerLocks } from './sharedLocks';
import { ServerConfiguration } from '../../player/ServerConfiguration';

const { API } = Proto;
/** Values of `type` in a request for a rebirth. */
const HERO = 1;
const TROOP_TYPE = 2;

/** What a request changes. This decides which event is sent when the troops are updated. */
const enum Change {
  None = 0,
  Activate = 1,
  Star = 2,
  Level = 3,
  Refine = 4,
  Awaken = 5,
  Support = 6,
}

/** A request whose changed troop type has not arrived yet. */
interface WaitingRequest {
  change: Change;
  /** Template id of the troop type. */
  troop: number;
  /**
   * Whether the connection was lost after the request. If the changed troop type has not arrived before the next list
   * of all troop types, it will never arrive.
   */
  isLost?: boolean;
}

/** Names of changes in the statistics about players. */
const REPORTED_CHANGES: Partial<Record<Change, string>> = {
  [Change.Star]: '升星',
  [Change.Level]: '升级',
  [Change.Refine]: '洗练',
  [Change.Support]: '加持升级',
};

type SoldierUpdate = Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>;

/** Stores the troop types that recruitment activities have offered so far. The array stays: `troopLists` reads it too. */
function setOfferedTroops(troopIds: readonly number[]): void {
  const { campIDary } = CampData.inst;
  campIDary.splice(0, campIDary.length, ...troopIds);
}

/** Sends requests about troop types and handles the replies. */
export class CampLogic {
  /** Number of the support (1 to 4) that the last support request has upgraded. */
  static talentRoot = 0;
  static Phantomtype = 0;
  /**
   * True if the troop type was new to the player when it was last won, false if it was a duplicate. The key is its
   * template id.
   */
  static readonly getCampMap: Record<string, boolean> = {};
  /** Requests for which the server has not sent the changed troop type yet, the oldest first. */
  private static unansweredRequests: WaitingRequest[] = [];

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, CampLogic, CampLogic.requestFailed);
    GameEventManager.onMsg(API.ProtoServer_SystemConfigurationReq, CampLogic, compareLocks);
    GameEventManager.onMsg(API.ProtoServer_SetSystemConfigurationReq, CampLogic, takeNewerLocks);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.REQUEST_FAILED, CampLogic, CampLogic.requestFailed);
    GameEventManager.offMsg(API.ProtoServer_SystemConfigurationReq, CampLogic, compareLocks);
    GameEventManager.offMsg(API.ProtoServer_SetSystemConfigurationReq, CampLogic, takeNewerLocks);
    CampLogic.unansweredRequests = [];
    for (const id of Object.keys(CampLogic.getCampMap)) delete CampLogic.getCampMap[id];
  }

  static get typeNum(): number {
    return CampLogic.unansweredRequests[0]?.change ?? Change.None;
  }

  /**
   * Sends a request that changes a troop type, and remembers it until the changed troop type arrives. `guide`: the
   * tutorial step that the request completes.
   */
  private static sendChange<C extends Code>(
    change: Change,
    troop: number,
    code: C,
    body: Body<C>,
    guide?: number,
  ): void {
    const request: WaitingRequest = { change, troop };
    const wasSent = Requests.send(code, body, { context: request, once: true, guide });
    if (!wasSent) return;
    CampLogic.unansweredRequests.push(request);
    // The next refinement must wait for the result of this one.
    if (change === Change.Refine) CampData.inst.cantRfresh = true;
    // No floating texts show the hero's new attributes until the result arrives: the page for supports shows them.
    if (change === Change.Support) HeroData.inst.isFloatWorld = false;
  }

  /**
   * Forgets a request that the server has refused, because no changed troop type will arrive for it. A request without
   * any answer may still have changed the troops, so it is only marked as lost.
   */
  private static requestFailed(_code: number, errno: number, context: unknown): void {
    // The player has changed the locks on another device: load them.
    if (errno === Text.OTHER_LOCKS) ServerConfiguration.sendSysConfigurationReq();
    const failedRequest = CampLogic.unansweredRequests.find((request) => request === context);
    if (!failedRequest) return;
    if (errno === NO_ANSWER) failedRequest.isLost = true;
    else CampLogic.unansweredRequests = CampLogic.unansweredRequests.filter((request) => request !== failedRequest);
    CampLogic.stopWaiting(failedRequest.change);
  }

  /** Undoes what `sendChange` has set, so that the player can go on although no result will arrive. */
  private static stopWaiting(change: Change): void {
    // The player can refine troops again.
    if (change === Change.Refine) CampData.inst.cantRfresh = false;
    // Floating texts show the hero's new attributes again.
    if (change === Change.Support) HeroData.inst.isFloatWorld = true;
  }

  // Requests about troop types

  static sendSoldierInfo(SoldierType = 0): void {
    Requests.send(API.ProtoBarracks_BarracksGetSoldierInfoReq, { SoldierType });
  }

  static sendActiveSoldier(soldierId: number): void {
    CampLogic.sendChange(Change.Activate, soldierId, API.ProtoBarracks_BarracksActivateSoldierReq, { soldierId });
  }

  static sendBarracksUpgradeSoldierStar(soldierId: number): void {
    CampLogic.sendChange(Change.Star, soldierId, API.ProtoBarracks_BarracksUpgradeSoldierStarReq, { soldierId });
  }

  /**
   * Requests higher levels for a troop type. `upgradeType`: 1 raises one level, 0 as many levels as the player can pay.
   */
  static sendBarracksUpgrade(soldierId: number, upgradeType: number): void {
    // The level page reads after the reply whether the player has asked for all possible levels.
    CampData.inst.continuousUp = upgradeType;
    CampLogic.sendChange(
      Change.Level,
      soldierId,
      API.ProtoBarracks_BarracksUpgradeSoldierReq,
      { soldierId, upgradeType },
      currentGuideStep(),
    );
  }

  /** Refines a troop type: gives it new random values and skills. Locked values and skills do not change. */
  static sendBarrackRefinementSoldier(
    row: { id: number },
    locks: readonly boolean[],
    skillLocks: readonly boolean[],
  ): void {
    // Values are counted from 0, skill slots from 1.
    const freeValues = locks.flatMap((isLocked, value) => (isLocked ? [] : [value]));
    const lockedSlots = skillLocks.flatMap((isLocked, slot) => (isLocked ? [slot + 1] : []));
    // The server also stores the locks for the player's other devices. Sends them again if it has not confirmed them.
    repeatLocks(row.id);
    CampLogic.sendChange(
      Change.Refine,
      row.id,
      API.ProtoBarracks_BarracksRefinementSoldierReq,
      { soldierId: row.id, unlocks: freeValues, skillIndex: lockedSlots },
      currentGuideStep(),
    );
  }

  static sendWakenBeforeStage(type: number, ArmyUid: number): void {
    CampLogic.sendChange(
      Change.Awaken,
      CampData.inst.ArmyUidToId(ArmyUid),
      API.ProtoBarracks_BarracksWakenBeforeStageReq,
      { ArmyUid, type },
    );
  }

  /** Buys the next step of a support. `root` is the number of the support from 1 to 4. */
  static sendArmyUpgradeStunt(armyUid: number, root: number): void {
    CampLogic.talentRoot = root;
    CampLogic.sendChange(Change.Support, CampData.inst.ArmyUidToId(armyUid), API.ProtoBarracks_ArmyUpgradeStuntReq, {
      armyUid,
      type: root,
    });
  }

  static sendBarracksSoldierPlayed(): void {
    Requests.send(API.ProtoBarracks_BarracksSoldierPlayedReq);
  }

  /** `type`: 1 for a hero, 2 for a troop type. */
  static sendRebirthReq(type: number, uid: number): void {
    Requests.send(API.ProtoBarracks_ArmyRebirthReq, { type, uid }, { once: true });
  }

  static sendOpenArmyPhantomBodyInfoTrenchReq(soldierId: number, trenchNum: number): void {
    Requests.send(API.ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq, { soldierId, trenchNum }, { once: true });
  }

  /**
   * Puts a phantom card on a troop type (`isPhantomBody` 1) or takes it off. `soldierId` is the troop type's uid,
   * `trenchNum` the slot for the card and `heroSkinId` the card's uid.
   */
  static sendCanArmyPhantomBodyReq(
    soldierId: number,
    trenchNum: number,
    heroSkinId: number,
    isPhantomBody: number,
  ): void {
    // The event after the reply passes this value on, because the reply lacks it.
    CampLogic.Phantomtype = isPhantomBody;
    Requests.send(
      API.ProtoBarracks_CanArmyPhantomBodyReq,
      { soldierId, trenchNum, heroSkinId, isPhantomBody },
      { once: true },
    );
  }

  // Replies about troop types

  /** Receives all troop types of the player. */
  static recvSoldierInfo(reply: Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>): void {
    const { inst } = CampData;
    // `firstRefresh` is true once the first list has arrived.
    const { firstRefresh: hadListBefore } = inst;
    // Requests that were interrupted by a lost connection get no reply: this list contains what they have changed.
    CampLogic.unansweredRequests = CampLogic.unansweredRequests.filter(({ isLost }) => !isLost);
    inst.initRefresh(reply.armyRefELv, reply.armyRefExp);
    inst.init(reply.soldierInfos, reply.propkey, reply.propskey);
    setOfferedTroops(reply.actArmy);
    // The player's troops decide whether the barracks are unlocked, and are known only now.
    if (!hadListBefore) ManageBasis.classes.BuildData.instance.updateBuildLock();
    inst.firstRefresh = true;
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }

  static recvUpDataSoldier(reply: Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>): void {
    // A `type` means that the player has won troops that he already owned. They became fragments, so his troops have
    // not changed.
    if (!reply.type && reply.soldierInfo.length) CampLogic.updateSoldiers(reply);
    if (reply.showTime) CampLogic.recvNewArmy(reply);
  }

  /**
   * Stores changed troop types, and shows what the player has done with them. This message also replaces the replies to
   * his requests about troops, such as the one for a new star.
   */
  private static updateSoldiers(reply: SoldierUpdate): void {
    const { soldierInfo: troops } = reply;
    const [{ soldierId: firstTroop }] = troops;
    const { inst } = CampData;
    const request = CampLogic.unansweredRequests.find(({ troop }) =>
      troops.some(({ soldierId }) => soldierId === troop),
    );
    CampLogic.unansweredRequests = CampLogic.unansweredRequests.filter((other) => other !== request);
    // Troops also change without a request, for instance when another hero takes them over. Only an activation is shown
    // then: the player did not have this troop type before.
    const { change, troop } = request ?? {
      change: inst.getIsHadArmy(firstTroop) ? Change.None : Change.Activate,
      troop: firstTroop,
    };

    // Marks new troop types, before `init` stores them.
    inst.updataActive(troops);
    // The window that shows an upgrade compares the new attributes with these.
    if (request) inst.campOldProp = inst.getCamp(request.troop)?.prop ?? {};
    inst.init(troops, reply.propkey, reply.propskey);
    if (change === Change.Refine) {
      inst.initRefresh(reply.armyRefELv, reply.armyRefExp);
      // The player can refine troops again.
      inst.cantRfresh = false;
    }
    CampLogic.updateWindows(change, troop, reply);
    CampLogic.sendStatistics(change, troops);
    GameEventManager.event(GameEventType.CAMP_UPDATA);
  }

  /** Raises the event for a change, so that the open troop page shows its result. */
  private static updateWindows(change: Change, troopId: number, { soldierInfo }: SoldierUpdate): void {
    switch (change) {
      case Change.Activate:
        GameEventManager.event(GameEventType.CAMP_ACTIVE);
        break;
      case Change.Star:
        GameEventManager.event(GameEventType.CAMP_SOLDIER_STAR, [troopId]);
        break;
      case Change.Level:
        GameEventManager.event(GameEventType.CAMP_SOLDIER_LEVEL);
        guideDone();
        break;
      case Change.Refine:
        GameEventManager.event(GameEventType.CAMP_SOLDIER_APTITDE);
        break;
      case Change.Awaken: {
        GameEventManager.eventMsg(API.ProtoBarracks_BarracksWakenBeforeStageReq);
        const [{ wakenId }] = soldierInfo;
        // The last digit of this id is the awakening step. The last step completes a star.
        const awakeningStep = wakenId % 10;
        const isStarComplete = awakeningStep === LAST_AWAKENING_STEP;
        if (isStarComplete) GameEventManager.event(GameEventType.CAMP_SOLDIER_STAR, [troopId]);
      }
    }
  }

  /** Sends changed troop types to the statistics about players. */
  private static sendStatistics(change: Change, troops: SoldierUpdate['soldierInfo']): void {
    const changeName = REPORTED_CHANGES[change];
    if (!changeName) return;
    for (const { soldierId } of troops) {
      const troop = CampData.inst.getCamp(soldierId);
      if (!troop) continue;
      // The statistics need the array `talentSite` as an object. The keys are the numbers of the supports.
      const talentSite = Object.fromEntries(Object.entries(troop.talentSite));
      ManageBasis.DataStatistics?.ArmyUpload({ ...troop, talentSite }, changeName);
    }
  }

  /**
   * Shows troops that the player has won. The tavern shows them itself, and a battle is not interrupted. The server
   * sets `showTime` for won troops, and `type` if the player already owned them.
   */
  static recvNewArmy({ showTime, type, soldierInfo }: Pick<SoldierUpdate, 'showTime' | 'type' | 'soldierInfo'>): void {
    const [wonTroop] = soldierInfo;
    if (!showTime || !wonTroop) return;
    const isNew = !type;
    // The window for won troops reads here whether they are new or duplicates.
    CampLogic.getCampMap[wonTroop.soldierId] = isNew;
    const { PanelManage, SceneManage } = ManageBasis;
    const showingPanels = [PanelManageIdx.COMMON_HERO_SHOW, PanelManageIdx.PUB_DLG, PanelManageIdx.PUB_SHOW];
    const isShownElsewhere = showingPanels.some((id) => PanelManage.IsPanelShow(id));
    if (isShownElsewhere || SceneManage.CurrSceneID === SceneType.BATTLE) return;
    openPanel(PanelManageIdx.COMMON_HERO_SHOW, {
      armyID: wonTroop.soldierId,
      ...(isNew ? { armyData: wonTroop } : {}),
    });
  }

  static recvBarracksUpgrade(): void {
    guideDone();
  }

  static recvArmyUpgradeStunt(): void {
    HeroData.inst.isFloatWorld = true;
    GameEventManager.eventMsg(API.ProtoBarracks_ArmyUpgradeStuntReq);
  }

  /** A hero or troop type was reset to level 1. The player gets back what its levels and skills have cost. */
  static recvRebirth(reply: Reply<'ProtoBarracks_ArmyRebirthReq'>): void {
    if (reply.type === HERO && reply.heroInfo) HeroData.setHeroProp(reply.heroInfo, true, true);
    if (reply.type === TROOP_TYPE && reply.armyInfo) CampData.inst.setArmy(reply.armyInfo);
    showRewards(ComFunConfig.combineAry(reply.item.flatMap((text) => splitList(text))));
    GameEventManager.eventMsg(API.ProtoBarracks_ArmyRebirthReq, reply);
  }

  static OpenArmyPhantomBodyInfoTrenchResp({
    soldierInfo,
  }: Reply<'ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq'>): void {
    if (soldierInfo) CampData.inst.setArmy(soldierInfo);
    GameEventManager.eventMsg(API.ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq);
  }

  static recvCanHeroPhantomBodyResp({ soldierInfo }: Reply<'ProtoBarracks_CanArmyPhantomBodyReq'>): void {
    for (const info of soldierInfo) CampData.inst.setArmy(info);
    GameEventManager.eventMsg(API.ProtoBarracks_CanArmyPhantomBodyReq, [CampLogic.Phantomtype]);
  }
}
