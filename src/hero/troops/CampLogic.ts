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
import { PlayerHeadLogic } from '../../player/PlayerHeadLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { CampData } from './CampData';
import { HeroData } from '../heroes/HeroData';
import { LAST_AWAKENING_STEP } from '../heroes/rules';
import { compareLocks, repeatLocks, takeNewerLocks } from './sharedLocks';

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

interface Waiting {
  change: Change;
  troop: number;
  /**
   * Whether the connection was lost after the request. If the changed troop type has not arrived before the next list
   * of all troop types, it will never arrive.
   */
  isLost?: boolean;
}

const REASONS: Partial<Record<Change, string>> = {
  [Change.Star]: '升星',
  [Change.Level]: '升级',
  [Change.Refine]: '洗练',
  [Change.Support]: '加持升级',
};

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
  private static waiting: Waiting[] = [];

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, CampLogic, CampLogic.requestFailed);
    GameEventManager.onMsg(API.ProtoServer_SystemConfigurationReq, CampLogic, compareLocks);
    GameEventManager.onMsg(API.ProtoServer_SetSystemConfigurationReq, CampLogic, takeNewerLocks);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.REQUEST_FAILED, CampLogic, CampLogic.requestFailed);
    GameEventManager.offMsg(API.ProtoServer_SystemConfigurationReq, CampLogic, compareLocks);
    GameEventManager.offMsg(API.ProtoServer_SetSystemConfigurationReq, CampLogic, takeNewerLocks);
    CampLogic.waiting = [];
    for (const id of Object.keys(CampLogic.getCampMap)) delete CampLogic.getCampMap[id];
  }

  static get typeNum(): number {
    return CampLogic.waiting[0]?.change ?? Change.None;
  }

  private static sendChange<C extends Code>(
    change: Change,
    troop: number,
    code: C,
    body: Body<C>,
    guide?: number,
  ): void {
    const context: Waiting = { change, troop };
    if (!Requests.send(code, body, { context, once: true, guide })) return;
    CampLogic.waiting.push(context);
    if (change === Change.Refine) CampData.inst.cantRfresh = true;
    if (change === Change.Support) HeroData.inst.isFloatWorld = false;
  }

  /** A refused request has no soldier update, so the next update belongs to another request. */
  private static requestFailed(_code: number, errno: number, context: unknown): void {
    if (errno === Text.OTHER_LOCKS) PlayerHeadLogic.sendSysConfigurationReq();
    const entry = CampLogic.waiting.find((one) => one === context);
    if (!entry) return;
    if (errno === NO_ANSWER) entry.isLost = true;
    else CampLogic.waiting = CampLogic.waiting.filter((one) => one !== entry);
    const { change } = entry;
    if (change === Change.Refine) CampData.inst.cantRfresh = false;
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

  /** `upgradeType`: 1 raises one level, 0 as many levels as the player can pay. */
  static sendBarracksUpgrade(soldierId: number, upgradeType: number): void {
    CampData.inst.continuousUp = upgradeType;
    CampLogic.sendChange(
      Change.Level,
      soldierId,
      API.ProtoBarracks_BarracksUpgradeSoldierReq,
      { soldierId, upgradeType },
      currentGuideStep(),
    );
  }

  /** Refines troops. Locked attributes and skills do not change. */
  static sendBarrackRefinementSoldier(
    row: { id: number },
    locks: readonly boolean[],
    skillLocks: readonly boolean[],
  ): void {
    const unlocks = locks.flatMap((locked, i) => (locked ? [] : [i]));
    const skillIndex = skillLocks.flatMap((locked, i) => (locked ? [i + 1] : []));
    repeatLocks(row.id);
    CampLogic.sendChange(
      Change.Refine,
      row.id,
      API.ProtoBarracks_BarracksRefinementSoldierReq,
      { soldierId: row.id, unlocks, skillIndex },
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

  static sendCanArmyPhantomBodyReq(
    soldierId: number,
    trenchNum: number,
    heroSkinId: number,
    isPhantomBody: number,
  ): void {
    CampLogic.Phantomtype = isPhantomBody;
    Requests.send(
      API.ProtoBarracks_CanArmyPhantomBodyReq,
      { soldierId, trenchNum, heroSkinId, isPhantomBody },
      { once: true },
    );
  }

  // Replies about troop types

  static recvSoldierInfo(reply: Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>): void {
    const { inst } = CampData;
    CampLogic.waiting = CampLogic.waiting.filter(({ isLost }) => !isLost);
    inst.initRefresh(reply.armyRefELv, reply.armyRefExp);
    inst.init(reply.soldierInfos, reply.propkey, reply.propskey);
    inst.campIDary.splice(0, inst.campIDary.length, ...reply.actArmy);
    if (!inst.firstRefresh) ManageBasis.classes.BuildData.instance.updateBuildLock();
    inst.firstRefresh = true;
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }

  static recvUpDataSoldier(reply: Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>): void {
    // A `type` means that the player has won troops that he already owned. They became fragments, so his troops have
    // not changed.
    if (!reply.type && reply.soldierInfo.length) CampLogic.updateSoldiers(reply);
    if (reply.showTime) CampLogic.recvNewArmy(reply);
  }

  private static updateSoldiers(reply: Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>): void {
    const { inst } = CampData;
    const [first] = reply.soldierInfo;
    inst.updataActive(reply.soldierInfo);
    const isNew = !inst.getIsHadArmy(first.soldierId);
    // Troops also change without a request, for instance when another hero takes them over.
    const request = CampLogic.waiting.find(({ troop }) =>
      reply.soldierInfo.some(({ soldierId }) => soldierId === troop),
    );
    CampLogic.waiting = CampLogic.waiting.filter((entry) => entry !== request);
    const change = request?.change ?? (isNew ? Change.Activate : Change.None);
    if (request) inst.campOldProp = inst.getCamp(request.troop)?.prop ?? {};
    inst.init(reply.soldierInfo, reply.propkey, reply.propskey);
    switch (change) {
      case Change.Activate:
        GameEventManager.event(GameEventType.CAMP_ACTIVE);
        break;
      case Change.Star:
        GameEventManager.event(GameEventType.CAMP_SOLDIER_STAR, [request!.troop]);
        break;
      case Change.Level:
        GameEventManager.event(GameEventType.CAMP_SOLDIER_LEVEL);
        guideDone();
        break;
      case Change.Refine:
        inst.initRefresh(reply.armyRefELv, reply.armyRefExp);
        inst.cantRfresh = false;
        GameEventManager.event(GameEventType.CAMP_SOLDIER_APTITDE);
        break;
      case Change.Awaken:
        GameEventManager.eventMsg(API.ProtoBarracks_BarracksWakenBeforeStageReq);
        if (first.wakenId % 10 === LAST_AWAKENING_STEP)
          GameEventManager.event(GameEventType.CAMP_SOLDIER_STAR, [request!.troop]);
    }
    for (const { soldierId } of reply.soldierInfo) {
      const troop = inst.getCamp(soldierId);
      const reason = REASONS[change];
      if (troop && reason)
        ManageBasis.DataStatistics?.ArmyUpload(
          { ...troop, talentSite: Object.fromEntries(Object.entries(troop.talentSite)) },
          reason,
        );
    }
    GameEventManager.event(GameEventType.CAMP_UPDATA);
  }

  static recvNewArmy({
    showTime,
    type,
    soldierInfo,
  }: Pick<Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>, 'showTime' | 'type' | 'soldierInfo'>): void {
    const [first] = soldierInfo;
    if (!showTime || !first) return;
    CampLogic.getCampMap[first.soldierId] = !type;
    const { PanelManage, SceneManage } = ManageBasis;
    if (
      [PanelManageIdx.COMMON_HERO_SHOW, PanelManageIdx.PUB_DLG, PanelManageIdx.PUB_SHOW].some((id) =>
        PanelManage.IsPanelShow(id),
      ) ||
      SceneManage.CurrSceneID === SceneType.BATTLE
    )
      return;
    openPanel(PanelManageIdx.COMMON_HERO_SHOW, { armyID: first.soldierId, ...(type ? {} : { armyData: first }) });
  }

  static recvBarracksUpgrade(): void {
    guideDone();
  }

  static recvArmyUpgradeStunt(): void {
    HeroData.inst.isFloatWorld = true;
    GameEventManager.eventMsg(API.ProtoBarracks_ArmyUpgradeStuntReq);
  }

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
