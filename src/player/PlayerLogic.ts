import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { EveDemonArmyLogic } from '../events/EveDemonArmyLogic';
import { Proto, type Reply, type RequestName } from '../proto/Proto';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { showRewards } from '../ui/widgets/showRewards';
import { PHANTOM_SKIN } from '../ui/widgets/slotContent';
import { CharData } from './CharData';
import { ColorGoldSwitchType } from './ColorGoldSwitchType';
import { FuncMiss, FuncMissProc } from './FuncMissProc';
import { MessageBoxKind } from '../core/MessageBoxKind';

type Get<N extends `ProtoPlayer_${string}` & RequestName> = Reply<N>;
type AttributePush = Get<'ProtoPlayer_PlayerSyncLocalAttrReq'>;
type AntiAddiction = Get<'ProtoPlayer_PlayerAntiAddictionReq'>;

const { API } = Proto;
const OFFICER_MISSIONS = 'CityOfficerLevel';
const KING_MISSIONS = 'KingMission';
const NOT_MADE_TEXT = 212147;
/** Values of `reason` for play-time notices that are shown at once. Other notices wait until the player is on a map. */
const URGENT_REASONS = [1, 3];
const LOG_OUT_TEXT = 105435;
const OK_TEXT = 105436;
/** Value of `cover` if the message contains all entries of `comRwdSignMap`, not only changed ones. */
const ALL_SIGNS = 3;

/** What the player's last request about the war god was for. */
enum WarGodRequest {
  OPEN_WINDOW = 1,
  UPGRADE = 2,
  REFRESH_PAGE = 4,
}

const scene = (): SceneType | 0 => ManageBasis.SceneManage?.CurrSceneID ?? 0;
const onMap = () => ([SceneType.WMAP, SceneType.HOME, SceneType.RMAP] as (SceneType | 0)[]).includes(scene());

/** The player's own state, as the server sends it, and the requests that change it. */
export class PlayerLogic {
  static battleSyncDelayCache: AttributePush[] = [];
  static accumulateDt: Record<number, number> = {};
  static accumulateScDt: Record<number, Record<number, number>> = {};
  static accumulateMulDt: Record<string, number> = {};
  static funcMissDt: Record<string, FuncMiss> = {};
  static isInitAccumulate = true;
  static wushengResType: number = WarGodRequest.UPGRADE;
  static aryRewards: string[] = [];

  static receiveLogin(): void {
    PlayerLogic.isInitAccumulate = true;
  }

  static clearData(): void {
    timer.clearAll(PlayerLogic);
    PlayerLogic.battleSyncDelayCache = [];
    PlayerLogic.accumulateDt = {};
    PlayerLogic.accumulateScDt = {};
    PlayerLogic.accumulateMulDt = {};
    PlayerLogic.funcMissDt = {};
    PlayerLogic.isInitAccumulate = true;
  }

  // Attributes of the player

  static sendSyncLocalAttr(): void {
    Requests.send(API.ProtoPlayer_PlayerSyncLocalAttrReq);
  }

  /**
   * Updates the attributes. During a battle, changes of experience wait for its end, so that no level-up window
   * interrupts it.
   */
  static recvSyncLocalAttr(push: AttributePush): void {
    const level = num(push.attrs[SysGameConfig.PLAYER_ATTR_LV]);
    if (level > 0 && CharData.lv && level !== CharData.lv) ManageBasis.GuideMain?.sendSaveGuide(CharData.lv, level);
    if (scene() === SceneType.BATTLE && num(push.attrs[SysGameConfig.PLAYER_ATTR_EXP])) {
      PlayerLogic.battleSyncDelayCache.push(push);
    } else {
      // A waiting update must not overwrite these newer values later.
      for (const held of PlayerLogic.battleSyncDelayCache)
        for (const id of Object.keys(push.attrs)) delete held.attrs[id];
      PlayerLogic.dealSyncLocalAttr(push);
    }
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerSyncLocalAttrReq);
  }

  static dealBattleSyncDelayCache(): void {
    const held = PlayerLogic.battleSyncDelayCache;
    PlayerLogic.battleSyncDelayCache = [];
    for (const push of held) PlayerLogic.dealSyncLocalAttr(push);
  }

  static dealSyncLocalAttr(push: AttributePush): void {
    const attributes = CharData.m_aryBaseAttr;
    for (const [key, wire] of Object.entries(push.attrs)) {
      const id = Number(key);
      const before = attributes[id] as number | undefined;
      const value = num(wire);
      attributes[id] = value;
      if (before !== value) {
        GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, { resID: id, lastValue: before!, value });
        PlayerLogic.attributeChanged(id, before, value);
      }
      if (id === SysGameConfig.PLAYER_ATTR_WORLDLV) {
        EveDemonArmyLogic.sendDemonArmyTrialInfo();
        EveDemonArmyLogic.sendDemonArmyTrialRank();
      }
    }
    // This update may have waited for the end of a battle: add the stamina that has grown since.
    CharData.timeUpdateTili();
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
  }

  private static attributeChanged(id: number, before: number | undefined, value: number): void {
    switch (id) {
      case SysGameConfig.PLAYER_ATTR_LV:
        GameEventManager.event(GameEventType.PLAYER_LV_UPDATE);
        CharData.m_nLastPlayerLevel ||= value;
        ManageBasis.classes.BuildData.instance.updateBuildLock();
        // A level-up window that is open or loading already shows all levels gained.
        if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.PLAYER_UPLEVEL, true))
          openPanel(PanelManageIdx.PLAYER_UPLEVEL, { lastPlayerLv: before });
        break;
      case SysGameConfig.PLAYER_MAX_POWER:
        CharData.TotalPower = value;
        timer.once(100, PlayerLogic, PlayerLogic.PowerUpDataShow, [before, value]);
        break;
      case SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH:
        GameEventManager.event(GameEventType.PLAYER_QHTL_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_YUANZHENG_MONEY:
        GameEventManager.event(GameEventType.INSTANCE_LIST_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_VIPLV:
        // A higher VIP level allows more attempts, so the windows and red dots that depend on them are updated.
        GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
        GameEventManager.event(GameEventType.RED_DOT_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_VIPEXP:
        if (before === 0 && value) PlayerLogic.startPayDiscount();
        break;
      case SysGameConfig.PLAYER_ATTR_HUNTWILDLV:
        PlayerLogic.exploreNext(value);
        GameEventManager.event(GameEventType.RMAP_HUNTWILDLV_UPDATA);
        break;
      case SysGameConfig.PLAYER_ATTR_GOLD:
        if (before !== undefined && value < before) CharData.Goldcost += before - value;
        break;
    }
  }

  /** The pay discount is offered after the first payment, so its activity must be shown now. */
  private static startPayDiscount(): void {
    const activity = ManageBasis.ActivityLogic?.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT);
    if (activity) GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: activity.activityId }]);
  }

  /**
   * Selects the next monster level in the window `RMAP_SHOW_EXPLORE` if the player has just hunted the selected level.
   */
  private static exploreNext(level: number): void {
    const panel = ManageBasis.PanelManage?.getPanelById(PanelManageIdx.RMAP_SHOW_EXPLORE, false);
    if (panel && !panel.parent && panel.SelectedResIdx === 0 && panel.SelectIdx === level) panel.SelectIdx = level + 1;
  }

  static PowerUpDataShow(before: number | undefined, value: number): void {
    if (value > (before ?? value) && onMap()) PlayerLogic.showPower(before!, value, 'ani_style2');
  }

  static HeroPowerUpDataShow(before: number, value: number): void {
    const { PanelManage } = ManageBasis;
    if (
      !onMap() ||
      PanelManage.IsPanelShow(PanelManageIdx.PICTRUEBOOK) ||
      PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG)
    )
      return;
    PlayerLogic.showPower(before, value, 'ani_style1');
  }

  private static showPower(before: number, value: number, style: string): void {
    CommonLabelController.addController({
      strConName: 'Com_power',
      strTxName: 'fade_in',
      strConTxName: style,
      mapParam: { currentNumber: before, targetNumber: value },
    });
  }

  // Notices about the time played

  static getAntiAddiction(notice: AntiAddiction): void {
    if (URGENT_REASONS.includes(notice.reason)) PlayerLogic.showAntiAddiction(notice);
    else PlayerLogic.getTipsNew(notice);
  }

  static getTipsNew(notice: AntiAddiction): void {
    timer.clear(PlayerLogic, PlayerLogic.getTips);
    if (PlayerLogic.mayInterrupt()) PlayerLogic.showAntiAddiction(notice);
    else timer.loop(1000, PlayerLogic, PlayerLogic.getTips, [notice]);
  }

  private static getTips(notice: AntiAddiction): void {
    if (!PlayerLogic.mayInterrupt()) return;
    timer.clear(PlayerLogic, PlayerLogic.getTips);
    PlayerLogic.showAntiAddiction(notice);
  }

  private static mayInterrupt(): boolean {
    return onMap() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  }

  private static showAntiAddiction({ reason, remaining, message }: AntiAddiction): void {
    const urgent = URGENT_REASONS.includes(reason);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      title: '',
      content: message,
      reason,
      remaining,
      cantClose: true,
      popupID: MessageBoxID.ANTI_TIPS,
      priority: MessageBoxPriorityType.Priority,
      rightBtn: TemplateReader.getLanguageById(urgent ? LOG_OUT_TEXT : OK_TEXT),
      okHandler: urgent ? Callback.of(null, () => ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true)) : null,
    });
  }

  // Counters, and progress of missions

  static recvPlayerAccumulateDt(reply: Get<'ProtoPlayer_PlayerAccumulateReq'>): void {
    for (const [type, value] of Object.entries(reply.data?.scdata ?? {}))
      PlayerLogic.accumulateDt[Number(type)] = num(value);
    for (const [type, { scdata }] of Object.entries(reply.scdata)) {
      const known = (PlayerLogic.accumulateScDt[Number(type)] ??= {});
      for (const [key, value] of Object.entries(scdata)) known[Number(key)] = num(value);
    }
    for (const [key, value] of Object.entries(reply.muldata)) PlayerLogic.accumulateMulDt[key] = num(value);
    for (const [key, wire] of Object.entries(reply.funcMiss)) {
      const missions = (PlayerLogic.funcMissDt[key] ??= new FuncMiss());
      if (key === OFFICER_MISSIONS && !PlayerLogic.isInitAccumulate) {
        for (const [id, proc] of Object.entries(wire.miss))
          (missions.procs.get(Number(id)) ?? new FuncMissProc()).MissAchieveTips(proc, Number(id));
      }
      missions.update(wire);
      if (key === OFFICER_MISSIONS) GameEventManager.event(GameEventType.CITY_OFFICER_MISS_UODATA);
      if (key === KING_MISSIONS) GameEventManager.event(GameEventType.KING_MISSION_UPDATE);
    }
    PlayerLogic.isInitAccumulate = false;
  }

  static getAccumulateVal(type: number, subKey: number): number {
    return (subKey === 0 ? PlayerLogic.accumulateDt[type] : PlayerLogic.accumulateScDt[type]?.[subKey]) ?? 0;
  }

  // Colour gold, rewards and marks for one-time rewards

  static recvPlayerGetDiamondInfo(reply: Get<'ProtoPlayer_PlayerGetDiamondInfoReq'>): void {
    if (!Object.keys(reply.map).length && !reply.open) return;
    const switches: typeof CharData.m_mapColorGoldSwitch = {
      [ColorGoldSwitchType.ColorGoldSwitchType_R2C]: [],
      [ColorGoldSwitchType.ColorGoldSwitchType_C2G]: [],
    };
    for (const [kind, ids] of Object.entries(reply.map)) switches[Number(kind) as ColorGoldSwitchType] = ids.split(',');
    if (reply.open) {
      GameConfig.iosVerify = false;
      switches[ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT] = [];
    }
    CharData.m_mapColorGoldSwitch = switches;
    GameEventManager.event(GameEventType.PLAYER_COLOR_GOLD_SWITCH);
  }

  static recvPlayerFunctionLvReward(reply: Get<'ProtoPlayer_PlayerFunctionLvRewardReq'>): void {
    CharData.FunGotIds = [...reply.ids];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerFunctionLvRewardReq);
  }

  static recvPlayerGetFunctionRewardResp({ id }: Get<'ProtoPlayer_PlayerGetFunctionRewardReq'>): void {
    (CharData.FunGotIds ??= []).push(id);
    showRewards(TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, id)?.targetReward ?? '');
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetFunctionRewardReq, [id]);
  }

  static recvPlayerComRwdSign({ cover, signMap }: Get<'ProtoPlayer_PlayerGetComRwdSignReq'>): void {
    if (cover === 0) return;
    if (GameConfig.debugMsg === 3 && hostPage.testBat10 && signMap.testBat0 !== undefined) {
      for (let i = 0; i < 10; i++) console.log(i + 1, signMap[`testBat${i}`]);
      return;
    }
    // Replaces all marks of one-time rewards only if the message contains all of them. Some servers send a single mark
    // with `cover` 1.
    if (cover === ALL_SIGNS) CharData.comRwdSignMap = {};
    const signs = (CharData.comRwdSignMap ??= {});
    let activity = false;
    for (const [key, value] of Object.entries(signMap)) {
      signs[key] = value;
      if (cover !== 1) continue;
      if (key === 'recruitSpe_com') {
        const [, id, count] = value.split('_');
        showRewards(`${GameDataConfig.COST_TYPE_ITEM}:${id}:${count}`);
        activity = true;
      } else if (key === 'playRwd') {
        showRewards(value);
      } else if (key === 'guideUserRatings') {
        GameEventManager.event(GameEventType.WELLCOMMENTGIFT);
        showRewards(TemplateReader.getGameConfig(Setting.REVIEW_GIFT));
      }
    }
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetComRwdSignReq, []);
    if (activity) GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static recvPlayerBindPhoneRewardResp(): void {
    CharData.BindPhoneRewards = true;
    showRewards(PlayerLogic.aryRewards.join(','));
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerBindPhoneRewardReq);
  }

  static recvFreeBox(reply: Get<'ProtoPlayer_PlayerFreeBoxInfoReq'>): void {
    CharData.freeBoxLog = { ...reply.states };
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerFreeBoxInfoReq);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static recvGetFreeBox(reply: Get<'ProtoPlayer_PlayerGetFreeBoxReq'>): void {
    Object.assign(CharData.freeBoxLog, reply.states);
    showRewards(reply.rewards);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetFreeBoxReq);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  // Closing the field map for maintenance, and opening it again

  static recvReturnQinHuangTreasureStatus({ treasureStatus }: { treasureStatus: number }): void {
    timer.clear(PlayerLogic, PlayerLogic.openTreasureMap);
    CharData.RMapStatus = false;
    if (treasureStatus === 0) {
      timer.once(2000, PlayerLogic, PlayerLogic.openTreasureMap);
      return;
    }
    if (scene() !== SceneType.RMAP) return;
    const back = () => Callback.of(null, () => ManageBasis.SceneManage.ComeBackScene());
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(Text.MAP_CLOSED),
      okHandler: back(),
      closeHandler: back(),
    });
  }

  private static openTreasureMap(): void {
    CharData.RMapStatus = true;
    GameEventManager.event(GameEventType.RMAP_MAINTAIN_STATE_OPEN);
    ManageBasis.ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(0);
    ManageBasis.ResouMapLogic.sendGetStartAreaInfo();
    FourServerWarLogic.sendGetFactionsInfoReq();
  }

  // God beasts, war drum, war god

  static recvUpStar(reply: Get<'ProtoPlayer_PlayerMountUpStarReq'>): void {
    CharData.m_mountStar[reply.mountId] = reply.star;
    openPanel(PanelManageIdx.TEMPLE_HORSE_STAR_UP, { star: reply.star, horseid: reply.mountId });
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpStarReq, reply);
  }

  static recvUpgradeZhangu(reply: Get<'ProtoPlayer_PlayerUpgradeZhanguReq'>): void {
    CharData.UpgradeZhangu(reply.zhanguLv);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerUpgradeZhanguReq, reply);
    GameEventManager.event(GameEventType.TEMPLE_DUMP_ACTIVITY);
    const temple = ManageBasis.classes.BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_TEMPLE) as
      | { landID?: number }
      | null
      | undefined;
    GameEventManager.event(GameEventType.BUILD_UPDATE, { landID: temple?.landID });
  }

  static recvZhanguPower(reply: Get<'ProtoPlayer_PlayerGetZhanguAddPowerReq'>): void {
    CharData.m_DrumPower = num(reply.power);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetZhanguAddPowerReq, reply);
  }

  static recvWuShengUpgrade(reply: Get<'ProtoPlayer_PlayerWushengUpgradeReq'>): void {
    CharData.wushengLv = reply.wushengLv;
    CharData.m_wushengInfo = reply.baseInfo;
    CharData.totalwushengPower = num(reply.totalPower);
    CharData.m_openPower = reply.openPower;
    GameEventManager.event(GameEventType.HERO_WUSHENG_UPDATE);
    if (PlayerLogic.wushengResType === WarGodRequest.OPEN_WINDOW) openPanel(PanelManageIdx.HERO_WUSHENG);
    else if (PlayerLogic.wushengResType === WarGodRequest.REFRESH_PAGE)
      GameEventManager.eventMsg(API.ProtoPlayer_PlayerWushengUpgradeReq);
    PlayerLogic.wushengResType = WarGodRequest.UPGRADE;
  }

  static recvChangeMount(reply: Get<'ProtoPlayer_PlayerChangeMountReq'>): void {
    CharData.m_selMountId = reply.mountId;
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerChangeMountReq, reply);
  }

  /**
   * Raises the event without the reply. The page of the god beasts then animates its bar and shows the changed
   * attributes.
   */
  static recvActiveMount({ actMountId }: Get<'ProtoPlayer_PlayerActiveMountReq'>): void {
    CharData.m_actMountId = [...actMountId];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerActiveMountReq);
  }

  static recvMountUpRank(reply: Get<'ProtoPlayer_PlayerMountUpRankReq'>): void {
    CharData.m_mountIdx = reply.mountIndex;
    CharData.m_mountExp = reply.mountExp;
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpRankReq);
  }

  static recvMountUpSkill(reply: Get<'ProtoPlayer_PlayerMountUpSkillReq'>): void {
    CharData.m_mountSkillAry = [...reply.mountSkLv];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpSkillReq, reply);
  }

  // Home building skins

  static recvBuildSkins(reply: Get<'ProtoPlayer_PlayerGetActivateBuildingSkinsReq'>): void {
    ManageBasis.classes.BuildData.actSkinArray = [...reply.activateBuildingSkinId];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetActivateBuildingSkinsReq);
  }

  static recvActBuildSkin(reply: Get<'ProtoPlayer_PlayerActivateBuildingSkinReq'>): void {
    ManageBasis.classes.BuildData.actSkinArray = [...reply.activateBuildingSkinId];
    GameEventManager.event(GameEventType.HOME_BUILD_SKIN_ACTIVE);
  }

  static recvSetBuildSkin({ buildingSkinId }: Get<'ProtoPlayer_PlayerSetBuildingSkinReq'>): void {
    ManageBasis.classes.BuildData.instance.wearSkin(buildingSkinId);
    GameEventManager.event(GameEventType.HOME_BUILD_SKIN_UPDATE);
  }

  // Requests about god beasts, war drum and war god

  static sendUpStar(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpStarReq, { mountId }, { once: mountId });
  }

  static sendActiveMount(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerActiveMountReq, { mountId }, { once: mountId });
  }

  static sendChangeMount(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerChangeMountReq, { mountId }, { once: true });
  }

  static sendMountUpSkill(site: number, level: number): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpSkillReq, { site, level }, { once: site });
  }

  static sendMountUpRan(): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpRankReq, {}, { once: true });
  }

  static sendUpgradeZhangu(): void {
    Requests.send(API.ProtoPlayer_PlayerUpgradeZhanguReq, {}, { once: true });
  }

  static sendZhanguPower(): void {
    Requests.send(API.ProtoPlayer_PlayerGetZhanguAddPowerReq);
  }

  /** Without `type`, upgrades the war god. Type 3 only requests the state, type 1 also opens the window. */
  static sendWuShengUpgrade(type?: number): void {
    PlayerLogic.wushengResType = type ?? WarGodRequest.UPGRADE;
    Requests.send(API.ProtoPlayer_PlayerWushengUpgradeReq, { type }, { once: type === undefined });
  }

  // Phantom cards, which change the appearance of heroes and troops

  /** Merges two phantom cards of the same quality. With luck, the result is a card of the next quality. */
  static sendPlayerMakePhantomBodyReq(phantomBodyId: number[]): void {
    Requests.send(
      API.ProtoPlayer_PlayerActivatePhantomBodyReq,
      { phantomBodyId },
      { once: true, context: phantomBodyId },
    );
  }

  static recvMakePhantom(reply: Get<'ProtoPlayer_PlayerActivatePhantomBodyReq'>): void {
    const { isSuccess, phantomBodyInfo: card } = reply;
    CharData.takePhantoms(card ? [card] : [], Requests.answered as number[]);
    if (isSuccess && card) showRewards([`${PHANTOM_SKIN}:${num(card.heroSkinId)}:1`, ...splitList(reply.rewardStr)]);
    else prompt(NOT_MADE_TEXT);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerActivatePhantomBodyReq, reply);
  }

  static recvPhantoms({ phantomBodyInfo }: Get<'ProtoPlayer_PlayerUpdatePhantomBodyReq'>): void {
    CharData.takePhantoms(phantomBodyInfo);
  }

  /** Stores the mark `key` on the server: a one-time reward is claimed, or a one-time event has happened. */
  static sendPlayerComRwdSign(key: string, value: string): void {
    Requests.send(API.ProtoPlayer_PlayerGetComRwdSignReq, { key, value }, { once: `${key}_${value}` });
  }

  static sendPlayerGetDiamondInfo(): void {
    Requests.send(API.ProtoPlayer_PlayerGetDiamondInfoReq);
  }

  static sendPlayerFunctionLvRewardReq(): void {
    Requests.send(API.ProtoPlayer_PlayerFunctionLvRewardReq);
  }

  static sendPlayerGetFunctionRewardReq(id: number): void {
    Requests.send(API.ProtoPlayer_PlayerGetFunctionRewardReq, { id }, { once: id });
  }

  static sendPlayerBindPhoneRewardReq(rewards: string[]): void {
    PlayerLogic.aryRewards = rewards;
    Requests.send(API.ProtoPlayer_PlayerBindPhoneRewardReq, {}, { once: true });
  }

  static sendGetFreeBox(planId: number): void {
    Requests.send(API.ProtoPlayer_PlayerGetFreeBoxReq, { planId }, { once: planId });
  }

  static sendFreeBox(): void {
    Requests.send(API.ProtoPlayer_PlayerFreeBoxInfoReq);
  }

  static sendBuildSkin(): void {
    Requests.send(API.ProtoPlayer_PlayerGetActivateBuildingSkinsReq);
  }

  static sendActBuildSkin(skinId: number): void {
    Requests.send(API.ProtoPlayer_PlayerActivateBuildingSkinReq, { skinId }, { once: skinId });
  }

  static sendSetBuildSkin(skinId: number): void {
    Requests.send(API.ProtoPlayer_PlayerSetBuildingSkinReq, { skinId }, { once: true });
  }

  static sendPlayerLogPanel(text: string): void {
    Requests.send(API.ProtoPlayer_PlayerLogReq, { text });
  }
}
