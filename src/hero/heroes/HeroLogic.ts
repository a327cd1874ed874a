import { getOpenWishPosNumber } from '../../recruit/wishes';
import { isShowHeroByRateShow } from '../../recruit/poolContents';
import { PubData } from '../../recruit/PubData';
import { ActivityHeroCoupleData } from '../../activity/ActivityHeroCoupleData';
import { ListingRule } from '../ListingRule';
import { FunctionManage, isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { currentGuideStep, guideDone } from '../../core/guide';
import { hasId } from '../../core/hasId';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { type Body, type Code, Requests, Wait } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ArmyClassData } from '../troops/ArmyClassData';
import { CampData } from '../troops/CampData';
import { CampLogic } from '../troops/CampLogic';
import { shareLocks } from '../troops/sharedLocks';
import { type FateShown, HeroData, HeroRecruitment, ReceivedHeroes } from './HeroData';
import { SoulsFor } from './heroSouls';
import { storeAttributeKeys } from './heroRecord';
import type { HeroDataClass } from './HeroDataClass';
import { fullValues } from '../troops/troopRefinement';

type HeroRow = RowOf<typeof TemplateReader.HERO>;
type UnionTrack = { heroUid: number; type: number; level: number };

const { API } = Proto;
const HERO_SETS_ACTIVITY = 69;
/** Page of the achievement banner for a hero who belongs to a set. */
const HERO_SET_BANNER = 3;
const JOINS_HERO_SET_TEXT = 105769;
/** VIP level from which heroes with `isShow` 2 are listed. */
const VIP_HEROES_SETTING = 105027;
/** `type` of a request that ends a skill exchange. */
const ENDS_EXCHANGE = 1;
const UNIONS = [1, 2, 3, 4];
/**
 * Heroes with `isShow` 5 are listed once the player has unlocked this many slots for heroes that he wishes for in the
 * tavern.
 */
const WISH_PLACES_NEEDED = 4;
/** Tabs that have a red dot for every hero. Other tabs have one only for the five strongest heroes. */
const TABS_MARKED_FOR_ALL_HEROES: readonly number[] = [
  FunctionManageIdx.HERO_ASCEND_STAR,
  FunctionManageIdx.HERO_ENTANGLEMENT,
  FunctionManageIdx.HERO_PHANTOM,
];
/**
 * Requests of pages that show the changed attributes themselves. Until the reply arrives, no floating text shows the
 * changes.
 */
const REQUESTS_WITHOUT_FLOATING_TEXT: readonly number[] = [
  API.ProtoHero_HeroUpStarReq,
  API.ProtoHero_HeroUpRankReq,
  API.ProtoHero_HeroUpgradeHeroYuanLvReq,
  API.ProtoHero_HeroActivateTalentReq,
  API.ProtoHero_HeroUpJobLvReq,
];

const TRAINING_REQUESTS: readonly number[] = [API.ProtoHero_HeroTrainReq, API.ProtoHero_HeroOneKeyTrainReq];

/** Whether changed attributes of the player's heroes appear as floating texts. */
function allowFloatingTexts(areAllowed: boolean): void {
  HeroData.inst.isFloatWorld = areAllowed;
}

const NO_WAITING_TIME = 0;

/** Id of the hero with whom a skill is exchanged, from "hero:end of the waiting time". */
const partnerOf = (exchange: string | undefined): number => Number(exchange?.split(':')[0]);

interface SendOptions {
  /** Kept for the reply, so that two quick requests do not mix their data. */
  context?: unknown;
  /** The step of the tutorial that the request completes. */
  guide?: number;
  wait?: Wait;
}

/** Sends requests about heroes and handles the replies. */
export class HeroLogic {
  /**
   * True if the hero was new to the player when he was last won, false if he was a duplicate. The key is the hero's
   * template id.
   */
  static readonly getHeroMap: Record<string, boolean> = {};

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, HeroLogic, HeroLogic.requestFailed);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.REQUEST_FAILED, HeroLogic, HeroLogic.requestFailed);
    allowFloatingTexts(true);
    HeroData.isTraining = false;
    for (const id of Object.keys(HeroLogic.getHeroMap)) delete HeroLogic.getHeroMap[id];
  }

  private static requestFailed(code: number): void {
    if (REQUESTS_WITHOUT_FLOATING_TEXT.includes(code)) allowFloatingTexts(true);
    if (TRAINING_REQUESTS.includes(code)) HeroData.isTraining = false;
  }

  /** Sends a request, unless the same request for the same hero is unanswered. */
  private static send<C extends Code>(code: C, body: Body<C>, options: SendOptions = {}): void {
    const { heroUid } = body as { heroUid?: number };
    const isSent = Requests.send(code, body, { once: heroUid ?? true, ...options });
    if (!isSent) return;
    // The reply, or a failure, resets both values.
    const doesPageShowChanges = REQUESTS_WITHOUT_FLOATING_TEXT.includes(code);
    if (doesPageShowChanges) allowFloatingTexts(false);
    if (TRAINING_REQUESTS.includes(code)) HeroData.isTraining = true;
  }

  // Requests about heroes

  static sendGetHeroInfo(): void {
    Requests.send(API.ProtoHero_HeroGetHeroInfoReq);
  }

  /** `mode`: 0 raises one level, 1 as many levels as the player's books allow. */
  static sendHeroLvUseItem(heroUid: number, mode: number): void {
    HeroData.continuousUp = mode;
    HeroLogic.send(API.ProtoHero_HeroUseItemUpLvReq, { heroUid, mode }, { guide: currentGuideStep() });
  }

  /** `mode`: 1 raises one level, 2 as many levels as the hero's level allows. */
  static sendHeroUpSkill(heroUid: number, site: number, mode: number): void {
    HeroLogic.send(API.ProtoHero_HeroUpSkillReq, { heroUid, site, mode }, { guide: currentGuideStep() });
  }

  static sendHeroOneKeyUpSkill(heroUid: number): void {
    HeroLogic.send(API.ProtoHero_HeroOneKeyUpSkillReq, { heroUid });
  }

  static sendHeroOneKeyTrain(heroUid: number): void {
    HeroLogic.send(API.ProtoHero_HeroOneKeyTrainReq, { heroUid }, { guide: currentGuideStep() });
  }

  static sendHeroTrain(heroUid: number, site: number): void {
    HeroLogic.send(API.ProtoHero_HeroTrainReq, { heroUid, site }, { guide: currentGuideStep() });
  }

  /**
   * Buys the item that a training slot lacks. Its price depends on `instId`, the stage (battle of the campaign) that
   * drops it.
   */
  static sendBuyTrainM(site: number, instId: number, heroUid: number): void {
    HeroLogic.send(API.ProtoHero_BuyHeroTrainReq, { site, instId, heroUid });
  }

  static sendHeroUpRankReq(heroUid: number): void {
    const before = HeroData.HeroPrePropstar;
    const context = { heroUid, before };
    HeroLogic.send(API.ProtoHero_HeroUpRankReq, { heroUid }, { context, guide: currentGuideStep() });
  }

  static sendHeroUpStar(heroUid: number, star: number): void {
    const context = HeroData.HeroPrePropstar;
    HeroLogic.send(API.ProtoHero_HeroUpStarReq, { heroUid, star }, { context, guide: currentGuideStep() });
  }

  static sendHeroUpgradeQuality(heroUid: number): void {
    const reached = Number(HeroData.getHeroByUid(heroUid)?.potential) + 1;
    HeroLogic.send(API.ProtoHero_HeroUpgradeQualityReq, { heroUid }, { context: reached });
  }

  static sendHeroUpFate(heroYuanUid: number, shown: FateShown): void {
    HeroLogic.send(
      API.ProtoHero_HeroUpgradeHeroYuanLvReq,
      { heroYuanUid },
      { context: { heroYuanUid, shown }, guide: currentGuideStep(), wait: Wait.BLOCKED_INPUT },
    );
  }

  /** `mode`: 0 activates one talent, 1 all talents up to the end of the current page of nine. */
  static sendActivateHeroTalent(heroUid: number, mode: number): void {
    HeroLogic.send(API.ProtoHero_HeroActivateTalentReq, { heroUid, mode });
  }

  /** `type`: 0 exchanges a skill with the hero `resonanceUid`, 1 ends the exchange. */
  static sendHeroResonanceReq(heroUid: number, resonanceUid: number, skillIndex: number, type: number): void {
    HeroLogic.send(API.ProtoHero_HeroResonanceReq, { heroUid, resonanceUid, skillIndex, type }, { context: type });
  }

  static sendHeroOpen3sResonanceLocationReq(skillIndex: number): void {
    HeroLogic.send(API.ProtoHero_HeroOpen3sResonanceLocationReq, { skillIndex });
  }

  static sendHeroSelectJob(heroUid: number, jobId: number): void {
    HeroLogic.send(API.ProtoHero_HeroSelectJobReq, { heroUid, jobId });
  }

  static sendHeroUpJobLvReq(heroUid: number): void {
    HeroLogic.send(API.ProtoHero_HeroUpJobLvReq, { heroUid });
  }

  static sendUpgradeHeroAttackReq(heroUid: number, type: number): void {
    const context = HeroLogic.rememberUnion(heroUid, type);
    HeroLogic.send(API.ProtoHero_UpgradeHeroAttackReq, { heroUid, type }, { context });
  }

  static sendHeroAttackResetReq(heroUid: number, type: number): void {
    const context = HeroLogic.rememberUnion(heroUid, type);
    HeroLogic.send(API.ProtoHero_HeroAttackResetReq, { heroUid, type }, { context });
  }

  private static rememberUnion(heroUid: number, type: number): UnionTrack {
    const level = HeroData.getHeroByUid(heroUid)?.heroUnion.find((track) => track.type === type)?.lv ?? 0;
    Object.assign(HeroData.inst, { heroUnionUid: heroUid, heroUnionType: type, heroUnionStar: level });
    return { heroUid, type, level };
  }

  /**
   * The union (upgrade line) that the current reply is about. `Requests.answered` is undefined if the reply came too
   * late: the union of the last request is returned then.
   */
  private static get answeredUnion(): UnionTrack {
    const { heroUnionUid: heroUid, heroUnionType: type, heroUnionStar: level } = HeroData.inst;
    return (Requests.answered as UnionTrack | undefined) ?? { heroUid, type, level };
  }

  static sendHeroBindArmy(heroUid: number, armyUid: number): void {
    HeroLogic.send(
      API.ProtoHero_HeroBindArmyReq,
      { heroUid, armyUid },
      { context: heroUid, guide: currentGuideStep() },
    );
  }

  static sendCompositeReq(heroDefId: number): void {
    HeroLogic.send(API.ProtoHero_HeroCompositeReq, { heroDefId });
  }

  /**
   * Puts the phantom card with the uid `heroSkinId` into the hero's slot `trenchNum` (`isPhantomBody` 1), or takes it
   * out (0).
   */
  static sendCanHeroPhantomBodyReq(
    heroUid: number,
    trenchNum: number,
    heroSkinId: number,
    isPhantomBody: number,
  ): void {
    HeroLogic.send(
      API.ProtoHero_CanHeroPhantomBodyReq,
      { heroUid, trenchNum, heroSkinId, isPhantomBody },
      // Kept for the event after the reply, because the reply lacks it.
      { context: isPhantomBody },
    );
  }

  static sendOpenHeroPhantomBodyInfoTrenchReq(heroUid: number, trenchNum: number): void {
    HeroLogic.send(API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq, { heroUid, trenchNum });
  }

  // Replies about heroes

  static recvGetHeroInfo(reply: Reply<'ProtoHero_HeroGetHeroInfoReq'>): void {
    HeroData.initData(reply);
    GameEventManager.eventMsg(API.ProtoHero_HeroGetHeroInfoReq, reply);
  }

  static recvUpdateInfo(reply: Reply<'ProtoHero_HeroUpdateInfoReq'>): void {
    storeAttributeKeys(reply.propkey, reply.propskey);
    for (const info of reply.heroInfos) HeroData.setHeroProp(info);
    HeroData.initHeroBindInfo();
    GameEventManager.event(GameEventType.HERO_ACTIVE, [ReceivedHeroes.SINGLE]);
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  static recvUseItemUpLv(reply: Reply<'ProtoHero_HeroUseItemUpLvReq'>): void {
    HeroData.HeroLvUP(num(reply.heroUid), reply.lv, reply.exp);
    // The button that raises several levels at once (`continuousUp`) completes the tutorial step when it is tapped.
    if (!HeroData.continuousUp) guideDone();
    GameEventManager.event(GameEventType.HERO_LEVEL_UPDATA);
  }

  static recvUpSkill(reply: Reply<'ProtoHero_HeroUpSkillReq'>): void {
    HeroData.HeroSkillUP(num(reply.heroUid), reply.site, reply.lv);
    guideDone();
    GameEventManager.eventMsg(API.ProtoHero_HeroUpSkillReq, reply);
  }

  static recvOneKeyUpSkill(reply: Reply<'ProtoHero_HeroOneKeyUpSkillReq'>): void {
    HeroData.HeroAllSkillUp(num(reply.heroUid), reply.lvMap);
    GameEventManager.eventMsg(API.ProtoHero_HeroOneKeyUpSkillReq, reply);
  }

  static recvTrain({ heroUid, slots }: Reply<'ProtoHero_HeroTrainReq'>): void {
    HeroData.isTraining = false;
    if (slots)
      HeroData.HeroOneKeyTrain(num(heroUid), [slots.equ1Valid, slots.equ2Valid, slots.equ3Valid, slots.equ4Valid]);
    guideDone();
    GameEventManager.event(GameEventType.HERO_TRAIN_UPDATA);
  }

  static recvBuyTrain(): void {
    HeroData.oneKeyAdd++;
    GameEventManager.eventMsg(API.ProtoHero_BuyHeroTrainReq);
  }

  /** A hero has reached the next training rank: shows what he has gained. */
  static recvHeroUpRankReq(reply: Reply<'ProtoHero_HeroUpRankReq'>): void {
    // Ends the tutorial's step, if it has asked for this.
    guideDone();
    const request = Requests.answered as { heroUid: number; before: Record<string, number> } | undefined;
    // The reply came too late if there is no request.
    if (request) {
      const { heroUid, before: attributesBefore } = request;
      // The window that `HeroUpRank` opens compares these attributes with the new ones.
      HeroData.HeroPrePropstar = attributesBefore;
      HeroData.HeroUpRank(heroUid, reply.openSkill, reply.openSkillS);
    }
    // The player may buy a limited number of training items each day.
    const { upRankCount: itemsBoughtToday } = reply;
    HeroData.oneKeyAdd = itemsBoughtToday;
    // Floating texts were off while the request was unanswered.
    allowFloatingTexts(true);
    GameEventManager.eventMsg(API.ProtoHero_HeroUpRankReq, reply);
    GameEventManager.event(GameEventType.HERO_TRAIN_UPDATA);
  }

  /** A hero has gained a star: shows his new attributes next to those from before the request. */
  static recvHeroUpStar(reply: Reply<'ProtoHero_HeroUpStarReq'>): void {
    const uid = num(reply.heroUid);
    HeroData.HeroPrePropstar = (Requests.answered as Record<string, number> | undefined) ?? HeroData.HeroPrePropstar;
    HeroData.HeroStarUP(uid, reply.star, reply.openSkill, reply.openSkillS);
    HeroLogic.refreshPartners(uid);
    allowFloatingTexts(true);
    GameEventManager.eventMsg(API.ProtoHero_HeroUpStarReq, reply);
  }

  /** Updates the heroes who have exchanged a skill with this hero. */
  private static refreshPartners(heroUid: number): void {
    for (const exchange of HeroData.getHeroByUid(heroUid)?.resonanceSks ?? []) {
      const partner = partnerOf(exchange);
      if (partner > 0) HeroData.setHeroSk(partner);
    }
  }

  static recvHeroUpgradeQuality(reply: Reply<'ProtoHero_HeroUpgradeQualityReq'>): void {
    const uid = num(reply.heroUid);
    const hero = HeroData.getHeroByUid(uid);
    if (hero) HeroData.HeroQualityUp(hero, Requests.answered as number);
    openPanel(PanelManageIdx.HERO_UP_QUALITY, { param: String(hero?.id ?? 0) });
    HeroLogic.refreshPartners(uid);
    GameEventManager.event(GameEventType.HERO_QUALITY_UPDATE);
    if (hero) ManageBasis.DataStatistics?.HeroUpload({ ...hero, skillLv: hero.FSkLv }, '升品');
  }

  static recvHeroUpFate(reply: Reply<'ProtoHero_HeroUpgradeHeroYuanLvReq'>): void {
    const request = Requests.answered as { heroYuanUid: number; shown: FateShown } | undefined;
    if (request) HeroData.setHeroFateLvAdd(request.heroYuanUid, request.shown);
    allowFloatingTexts(true);
    GameEventManager.eventMsg(API.ProtoHero_HeroUpgradeHeroYuanLvReq, reply);
    GameEventManager.event(GameEventType.HERO_FATE_UPDATA);
    guideDone();
  }

  static recvActivateTalent(reply: Reply<'ProtoHero_HeroActivateTalentReq'>): void {
    allowFloatingTexts(true);
    const hero = HeroData.getHeroByUid(num(reply.heroUid));
    if (!hero) return;
    Object.assign(HeroData.inst, { lastSite: hero.talentSite, upTalentHeroId: hero.id });
    hero.talentSite = reply.talentSite;
    GameEventManager.event(GameEventType.HERO_TALENT_UPDATA);
  }

  /** Two heroes have exchanged their skills in one place, or have ended the exchange. */
  static recvHeroResonanceResp(reply: Reply<'ProtoHero_HeroResonanceReq'>): void {
    const hero = HeroData.getHeroByUid(num(reply.heroUid));
    if (!hero) return;
    const hasEnded = Requests.answered === ENDS_EXCHANGE;
    HeroLogic.storeExchange(hero, reply, hasEnded);
    if (!hasEnded) openPanel(PanelManageIdx.HERO_SKCHANGE_UPGRADE, { resp: reply });
    GameEventManager.eventMsg(API.ProtoHero_HeroResonanceReq, reply);
  }

  /** Stores the beginning or the end of an exchange for both heroes, as "other hero:end of the waiting time". */
  private static storeExchange(
    hero: HeroDataClass,
    { skillIndex: place, resonanceSks: exchangeOfHero, resonanceUid }: Reply<'ProtoHero_HeroResonanceReq'>,
    hasEnded: boolean,
  ): void {
    // The reply that ends an exchange may lack the other hero. The stored text still names him.
    const partner = HeroData.HeroUidToId(num(resonanceUid)) || partnerOf(hero.resonanceSks[place - 1]);
    // After the end, neither has another hero, and both must wait equally long.
    const exchangeOfPartner = hasEnded ? exchangeOfHero : `${hero.id}:${NO_WAITING_TIME}`;
    HeroData.setHeroSk(hero.id, place, exchangeOfHero);
    if (partner) HeroData.setHeroSk(partner, place, exchangeOfPartner);
  }

  static recvOpenResonance(reply: Reply<'ProtoHero_HeroOpen3sResonanceLocationReq'>): void {
    GameEventManager.eventMsg(API.ProtoHero_HeroOpen3sResonanceLocationReq, reply);
  }

  /** Stores the second job of a hero and his last step in it, "job:step". */
  private static takeJob(heroUid: bigint, jobStr: string): void {
    const hero = HeroData.getHeroByUid(num(heroUid));
    if (!hero) return;
    const [job = 0, site = 0] = jobStr.split(':').map(Number);
    // The first choice of a second job is free. Only later changes raise the price of further changes on the same day.
    if (hero.secondJob && hero.secondJob !== job) HeroData.TransferTime++;
    hero.secondJob = job;
    hero.jobSite = site;
  }

  static recvSelectJob(reply: Reply<'ProtoHero_HeroSelectJobReq'>): void {
    HeroLogic.takeJob(reply.heroUid, reply.jobStr);
    GameEventManager.eventMsg(API.ProtoHero_HeroSelectJobReq, reply);
  }

  static recvUpJobLv(reply: Reply<'ProtoHero_HeroUpJobLvReq'>): void {
    allowFloatingTexts(true);
    HeroLogic.takeJob(reply.heroUid, reply.jobStr);
    GameEventManager.eventMsg(API.ProtoHero_HeroUpJobLvReq, reply);
  }

  static recvUpgradeHeroAttackResp({ lv, num: step }: Reply<'ProtoHero_UpgradeHeroAttackReq'>): void {
    const { heroUid, type, level } = HeroLogic.answeredUnion;
    HeroData.HeroUnionUp(heroUid, type, lv, step);
    GameEventManager.eventMsg(API.ProtoHero_UpgradeHeroAttackReq, true);
    if (lv > level) openPanel(PanelManageIdx.HERO_UNION_STAR, { type, lv, num: step });
  }

  static recvHeroAttackResetResp({ lv, num: step, item }: Reply<'ProtoHero_HeroAttackResetReq'>): void {
    const { heroUid, type } = HeroLogic.answeredUnion;
    const resetUnions = type ? [type] : UNIONS;
    for (const union of resetUnions) HeroData.HeroUnionUp(heroUid, union, lv, step);
    GameEventManager.eventMsg(API.ProtoHero_HeroAttackResetReq, true);
    showRewards(item);
  }

  static recvBindArmy(reply: Reply<'ProtoHero_HeroBindArmyReq'>): void {
    HeroData.HeroBindUID = Number(Requests.answered ?? HeroData.HeroBindUID);
    HeroData.setHeroArmy(reply);
    guideDone();
    GameEventManager.eventMsg(API.ProtoHero_HeroBindArmyReq, reply);
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }

  static recvComposite(reply: Reply<'ProtoHero_HeroCompositeReq'>): void {
    GameEventManager.eventMsg(API.ProtoHero_HeroCompositeReq, reply);
    GameEventManager.event(GameEventType.HERO_ACTIVE, [ReceivedHeroes.SINGLE]);
  }

  static recvCanPhantomBody({ heroInfo }: Reply<'ProtoHero_CanHeroPhantomBodyReq'>): void {
    for (const info of heroInfo) HeroData.setHeroProp(info);
    GameEventManager.eventMsg(API.ProtoHero_CanHeroPhantomBodyReq, [Requests.answered]);
  }

  static recvOpenPhantomTrench({ heroInfo }: Reply<'ProtoHero_OpenHeroPhantomBodyInfoTrenchReq'>): void {
    if (heroInfo) HeroData.setHeroProp(heroInfo);
    GameEventManager.eventMsg(API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq);
  }

  // New heroes

  /**
   * Id of the hero for whom `COMMON_HERO_SHOW` was last opened as a duplicate; 0 for none. Several duplicates won at
   * once open this window only once.
   */
  private static lastDuplicateId = 0;

  /**
   * Called when the player wins a hero, also one whom he already has. A new hero's record arrives after this message.
   */
  static recvNewHero({ heroDefId, haveGot }: Reply<'ProtoHero_HeroNewHeroReq'>): void {
    const isNew = !HeroData.getHeroAttributes(heroDefId);
    // The window for won heroes reads here whether the hero is new or a duplicate.
    HeroLogic.getHeroMap[heroDefId] = isNew;
    if (isNew) HeroLogic.markAsNew(heroDefId);
    HeroLogic.showWonHero(heroDefId, isNew);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroDefId);
    if (!hero) return;
    if (isNew && !SysGameConfig.GUIDE_ONGOING) HeroLogic.announceHeroSets(hero);
    // The statistics count a hero as new if the server does.
    if (!haveGot) ManageBasis.DataStatistics?.HeroAmyGet(hero, '英雄');
  }

  /** Marks the hero as new in lists, until the player has looked at him. */
  private static markAsNew(heroId: number): void {
    HeroData.newHeroID = heroId;
    HeroData.newActiveHeroID[heroId] = true;
  }

  /**
   * Opens the window for a won hero, except in battles and in the tavern, which shows its heroes itself. If the player
   * wins several duplicates of a hero at once, the window opens only once.
   */
  private static showWonHero(heroId: number, isNew: boolean): void {
    const { PanelManage, SceneManage } = ManageBasis;
    const isInTavern =
      PanelManage.IsPanelShow(PanelManageIdx.PUB_DLG) || PanelManage.IsPanelShow(PanelManageIdx.PUB_SHOW);
    const isInBattle = SceneManage.CurrSceneID === SceneType.BATTLE;
    if (isInTavern || isInBattle || HeroLogic.isDuplicateShown(heroId)) {
      console.debug('no show it');
      return;
    }
    HeroLogic.lastDuplicateId = isNew ? 0 : heroId;
    openPanel(PanelManageIdx.COMMON_HERO_SHOW, { heroID: heroId, isNew });
  }

  /** Whether the window for won heroes already shows this hero as a duplicate, or is loading. */
  private static isDuplicateShown(heroId: number): boolean {
    const countsLoading = true;
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_HERO_SHOW, countsLoading);
    return isWindowOpen && heroId === HeroLogic.lastDuplicateId;
  }

  /** While the activity for hero sets runs, shows a message for each set to which the player can add the new hero. */
  private static announceHeroSets(hero: HeroRow): void {
    const activity = ManageBasis.ActivityLogic?.getDataByDefineID(HERO_SETS_ACTIVITY);
    // `level1` is the condition that unlocks the activity, such as "lv:30".
    const isRunning = activity?.status === 1 && FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1);
    if (!isRunning) return;
    const { CoupleInfoMap: addedHeroes, ExtraRewardMap: claimedSets } = ActivityHeroCoupleData.inst;
    for (const set of TemplateReader.getTemplateArray(TemplateReader.COUPLE_HERO)) {
      const isAdded = addedHeroes[set.id]?.includes(String(hero.id));
      if (!hasId(set.hero, hero.id) || claimedSets[set.id] || isAdded) continue;
      openPanel(PanelManageIdx.COMMON_ACHIEVE, {
        tab: HERO_SET_BANNER,
        strTitle: TemplateReader.getLanguageById(JOINS_HERO_SET_TEXT, hero.name),
      });
    }
  }

  // Heroes in lists

  /**
   * Whether lists show a hero. Heroes that the player owns are always shown. Other heroes are shown if `isShow` is not
   * 0 and the player has a soul of the hero or meets the condition of `isShow`.
   */
  static getIsShowHero(heroId: number, countSouls = true): boolean {
    if (HeroData.getHeroById(heroId)) return true;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!row || !row.isShow) return false;
    if (countSouls && CharData.getResValue(row.needSoul) > 0) return true;
    switch (row.isShow) {
      case ListingRule.ALWAYS:
        return true;
      case ListingRule.VIP:
        return CharData.vipLv >= numberSetting(VIP_HEROES_SETTING);
      case ListingRule.FEATURED:
        // A recruitment activity offers the hero now, or has offered him before.
        return HeroData.getIsShowAct(heroId) || HeroData.getIsShowAct(heroId, HeroRecruitment.LIMITED_TIME);
      case ListingRule.RECRUITABLE:
        return HeroLogic.judgeIsCanRecuit(heroId);
      case ListingRule.WISHES:
        // The player has unlocked enough wishes in the tavern, or has bought the life card.
        return getOpenWishPosNumber() >= WISH_PLACES_NEEDED || RechargeLogic.isBuyZSK();
      default:
        return false;
    }
  }

  /** Heroes that the player does not own. `mode`: 0 returns those who need more souls, 1 those who can be activated. */
  static getNoTownedHero(mode = 0): (HeroRow & { hadNeedSoul: number })[] {
    const wantsActivatable = mode !== 0;
    return TemplateReader.getTemplateArray(TemplateReader.HERO).flatMap((hero) => {
      if (HeroData.getHeroById(hero.id) || !HeroLogic.getIsShowHero(hero.id)) return [];
      const ownedSouls = CharData.getResValue(hero.needSoul);
      const firstStar = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star);
      const neededSouls = HeroData.getHeroSoulNum(hero, firstStar, SoulsFor.ACTIVATION);
      const canActivate = neededSouls > 0 && ownedSouls >= neededSouls;
      return canActivate === wantsActivatable ? [{ ...hero, hadNeedSoul: ownedSouls }] : [];
    });
  }

  /** All heroes that lists show. */
  static getAllSeeHero(): HeroRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.HERO).filter((row) => HeroLogic.getIsShowHero(row.id));
  }

  /** Whether the player can recruit the hero in the tavern: some heroes need a certain recruitment level. */
  static judgeIsCanRecuit(heroId: number): boolean {
    if (isShowHeroByRateShow(heroId)) return true;
    const { recuitLv: recruitmentLevel } = PubData.current;
    return !TemplateReader.getTemplateArray(TemplateReader.RateShow).some(({ item, lv: neededLevel }) => {
      const [type, id] = item.split(':').map(Number);
      const isHero = type === GameDataConfig.COST_TYPE_HERO && id === heroId;
      return isHero && neededLevel !== 0 && neededLevel > recruitmentLevel;
    });
  }

  // Red dots of the main bar

  /**
   * Whether the hero belongs to a troop group or, while troop groups are locked, to the five strongest heroes. Most
   * upgrades of other heroes cause no red dot on the main bar.
   */
  static isBelongForce(heroId: number): boolean {
    return isOpen(FunctionManageIdx.TROOPS)
      ? !!ManageBasis.PlayerGroupsData?.getGroups(heroId)
      : HeroData.isBestFive(heroId);
  }

  static isArmyBelongForce(armyId: number): boolean {
    const hero = CampData.inst.getCamp(armyId)?.ithero ?? 0;
    return hero > 0 && HeroLogic.isBelongForce(hero);
  }

  static isArmyUp(): boolean {
    return Object.values(HeroData.getHero()).some((hero) => {
      const troop = hero.itArmy && HeroLogic.isBelongForce(hero.id) ? CampData.inst.getCamp(hero.itArmy) : null;
      return !!troop && CampData.inst.showRedorNot(troop);
    });
  }

  /**
   * Whether the button of the hero window has a red dot: the player can activate a hero, improve one, give free troops
   * to one, or raise the war god.
   */
  static isShowRedPoint(): boolean {
    const hasFreeTroops = HeroData.HeroGetArmyNum();
    // Free troops are enough for a dot until the player can form troop groups. Later a hero in a group must need them.
    if (hasFreeTroops && !isOpen(FunctionManageIdx.TROOPS)) return true;
    const canActivateHero = HeroLogic.getNoTownedHero(1).length > 0;
    if (canActivateHero) return true;
    const canImproveHero = Object.values(HeroData.getHero()).some((hero) => HeroLogic.hasRedDot(hero, hasFreeTroops));
    return canImproveHero || HeroData.islevelWuSheng();
  }

  /**
   * Whether the player can improve the hero, or give him troops. For heroes outside the player's troop groups, only a
   * new star or quality counts.
   */
  private static hasRedDot(hero: HeroDataClass, hasFreeTroops: boolean): boolean {
    const openTabs = HeroData.btnSelectVis(hero);
    if (!openTabs.length) return false;
    if (HeroData.getCanStarUP(hero) || HeroData.isShowQualityRedDot(hero)) return true;
    const isInTroopGroup = HeroLogic.isBelongForce(hero.id);
    if (!isInTroopGroup) return false;
    const needsTroops = !hero.itArmy;
    if (needsTroops && hasFreeTroops) return true;
    // Some improvements count only for the player's five strongest heroes.
    const isAmongStrongestFive = HeroData.isBestFive(hero.id);
    const countsFor = (tab: number) => isAmongStrongestFive || TABS_MARKED_FOR_ALL_HEROES.includes(tab);
    return openTabs.some((tab) => countsFor(tab) && HeroData.HeroGetRed(tab, hero));
  }

  /**
   * Refines the first troop type that has at least 2 stars and a value below its maximum. Returns false if there is
   * none. Only developers use this.
   */
  static GMHeroCampRefinement2(): boolean {
    const canBeRefined = (troop: ArmyClassData) => troop.star >= 2 && fullValues(troop).includes(false);
    const troop = CampData.inst.getArmyData().find(canBeRefined);
    if (!troop) return false;
    // Refinement changes all values that are not locked: keep those at their maximum.
    const valueLocks = fullValues(troop);
    const skillLocks = [false, false, false, false];
    shareLocks(troop.id, [...valueLocks, ...skillLocks]);
    CampLogic.sendBarrackRefinementSoldier({ id: troop.id }, valueLocks, skillLocks);
    return true;
  }
}
