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
import { type Body, type Code, Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { PubLogic } from '../../recruit/PubLogic';
import { RechargeLogic } from '../../shop/RechargeLogic';
import { showRewards } from '../../ui/widgets/showRewards';
import { CampData } from '../troops/CampData';
import { CampLogic } from '../troops/CampLogic';
import { shareLocks } from '../troops/sharedLocks';
import { type FateShown, HeroData } from './HeroData';
import { storeAttributeKeys } from './heroRecord';
import type { HeroDataClass } from './HeroDataClass';
import { fullValues } from '../troops/troopRefinement';

type HeroRow = RowOf<typeof TemplateReader.HERO>;
type UnionTrack = { heroUid: number; type: number; level: number };

const { API } = Proto;
const HERO_SETS_ACTIVITY = 69;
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
    HeroData.inst.isFloatWorld = true;
    HeroData.isTraining = false;
    for (const id of Object.keys(HeroLogic.getHeroMap)) delete HeroLogic.getHeroMap[id];
  }

  private static requestFailed(code: number): void {
    if (REQUESTS_WITHOUT_FLOATING_TEXT.includes(code)) HeroData.inst.isFloatWorld = true;
    if (TRAINING_REQUESTS.includes(code)) HeroData.isTraining = false;
  }

  /** Sends a request together with the data that its reply needs, so that two quick requests do not mix their data. */
  private static send<C extends Code>(
    code: C,
    body: Body<C>,
    context?: unknown,
    guide?: number,
    wait: 0 | 2 = 0,
  ): void {
    const { heroUid } = body as { heroUid?: number };
    const sent = Requests.send(code, body, { once: heroUid ?? true, context, guide, wait });
    if (sent && REQUESTS_WITHOUT_FLOATING_TEXT.includes(code)) HeroData.inst.isFloatWorld = false;
    if (sent && TRAINING_REQUESTS.includes(code)) HeroData.isTraining = true;
  }

  // Requests about heroes

  static sendGetHeroInfo(): void {
    Requests.send(API.ProtoHero_HeroGetHeroInfoReq);
  }

  /** `mode`: 0 raises one level, 1 as many levels as the player's books allow. */
  static sendHeroLvUseItem(heroUid: number, mode: number): void {
    HeroData.continuousUp = mode;
    HeroLogic.send(API.ProtoHero_HeroUseItemUpLvReq, { heroUid, mode }, undefined, currentGuideStep());
  }

  /** `mode`: 1 raises one level, 2 as many levels as the hero's level allows. */
  static sendHeroUpSkill(heroUid: number, site: number, mode: number): void {
    HeroLogic.send(API.ProtoHero_HeroUpSkillReq, { heroUid, site, mode }, undefined, currentGuideStep());
  }

  static sendHeroOneKeyUpSkill(heroUid: number): void {
    HeroLogic.send(API.ProtoHero_HeroOneKeyUpSkillReq, { heroUid });
  }

  static sendHeroOneKeyTrain(heroUid: number): void {
    HeroLogic.send(API.ProtoHero_HeroOneKeyTrainReq, { heroUid }, undefined, currentGuideStep());
  }

  static sendHeroTrain(heroUid: number, site: number): void {
    HeroLogic.send(API.ProtoHero_HeroTrainReq, { heroUid, site }, undefined, currentGuideStep());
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
    HeroLogic.send(API.ProtoHero_HeroUpRankReq, { heroUid }, { heroUid, before }, currentGuideStep());
  }

  static sendHeroUpStar(heroUid: number, star: number): void {
    HeroLogic.send(API.ProtoHero_HeroUpStarReq, { heroUid, star }, HeroData.HeroPrePropstar, currentGuideStep());
  }

  static sendHeroUpgradeQuality(heroUid: number): void {
    const reached = Number(HeroData.getHeroByUid(heroUid)?.potential) + 1;
    HeroLogic.send(API.ProtoHero_HeroUpgradeQualityReq, { heroUid }, reached);
  }

  static sendHeroUpFate(heroYuanUid: number, shown: FateShown): void {
    HeroLogic.send(
      API.ProtoHero_HeroUpgradeHeroYuanLvReq,
      { heroYuanUid },
      { heroYuanUid, shown },
      currentGuideStep(),
      2,
    );
  }

  /** `mode`: 0 activates one talent, 1 all talents up to the end of the current page of nine. */
  static sendActivateHeroTalent(heroUid: number, mode: number): void {
    HeroLogic.send(API.ProtoHero_HeroActivateTalentReq, { heroUid, mode });
  }

  /** `type`: 0 exchanges a skill with the hero `resonanceUid`, 1 ends the exchange. */
  static sendHeroResonanceReq(heroUid: number, resonanceUid: number, skillIndex: number, type: number): void {
    HeroLogic.send(API.ProtoHero_HeroResonanceReq, { heroUid, resonanceUid, skillIndex, type }, type);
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
    HeroLogic.send(API.ProtoHero_UpgradeHeroAttackReq, { heroUid, type }, HeroLogic.rememberUnion(heroUid, type));
  }

  static sendHeroAttackResetReq(heroUid: number, type: number): void {
    HeroLogic.send(API.ProtoHero_HeroAttackResetReq, { heroUid, type }, HeroLogic.rememberUnion(heroUid, type));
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
    HeroLogic.send(API.ProtoHero_HeroBindArmyReq, { heroUid, armyUid }, heroUid, currentGuideStep());
  }

  static sendCompositeReq(heroDefId: number): void {
    HeroLogic.send(API.ProtoHero_HeroCompositeReq, { heroDefId });
  }

  static sendCanHeroPhantomBodyReq(
    heroUid: number,
    trenchNum: number,
    heroSkinId: number,
    isPhantomBody: number,
  ): void {
    HeroLogic.send(
      API.ProtoHero_CanHeroPhantomBodyReq,
      { heroUid, trenchNum, heroSkinId, isPhantomBody },
      isPhantomBody,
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
    GameEventManager.event(GameEventType.HERO_ACTIVE, [0]);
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

  static recvHeroUpRankReq(reply: Reply<'ProtoHero_HeroUpRankReq'>): void {
    guideDone();
    const request = Requests.answered as { heroUid: number; before: Record<string, number> } | undefined;
    if (request) {
      // Restores the attributes from before this request, because a request for another hero may have replaced them.
      // The window with the gains compares them with the new attributes.
      HeroData.HeroPrePropstar = request.before;
      HeroData.HeroUpRank(request.heroUid, reply.openSkill, reply.openSkillS);
    }
    HeroData.oneKeyAdd = reply.upRankCount;
    HeroData.inst.isFloatWorld = true;
    GameEventManager.eventMsg(API.ProtoHero_HeroUpRankReq, reply);
    GameEventManager.event(GameEventType.HERO_TRAIN_UPDATA);
  }

  static recvHeroUpStar(reply: Reply<'ProtoHero_HeroUpStarReq'>): void {
    const uid = num(reply.heroUid);
    HeroData.HeroPrePropstar = (Requests.answered as Record<string, number> | undefined) ?? HeroData.HeroPrePropstar;
    HeroData.HeroStarUP(uid, reply.star, reply.openSkill, reply.openSkillS);
    HeroLogic.refreshPartners(uid);
    HeroData.inst.isFloatWorld = true;
    GameEventManager.eventMsg(API.ProtoHero_HeroUpStarReq, reply);
  }

  /** Updates the heroes who have exchanged a skill with this hero. */
  private static refreshPartners(heroUid: number): void {
    for (const entry of HeroData.getHeroByUid(heroUid)?.resonanceSks ?? []) {
      const partner = Number(entry.split(':')[0]);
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
    HeroData.inst.isFloatWorld = true;
    GameEventManager.eventMsg(API.ProtoHero_HeroUpgradeHeroYuanLvReq, reply);
    GameEventManager.event(GameEventType.HERO_FATE_UPDATA);
    guideDone();
  }

  static recvActivateTalent(reply: Reply<'ProtoHero_HeroActivateTalentReq'>): void {
    HeroData.inst.isFloatWorld = true;
    const hero = HeroData.getHeroByUid(num(reply.heroUid));
    if (!hero) return;
    Object.assign(HeroData.inst, { lastSite: hero.talentSite, upTalentHeroId: hero.id });
    hero.talentSite = reply.talentSite;
    GameEventManager.event(GameEventType.HERO_TALENT_UPDATA);
  }

  static recvHeroResonanceResp(reply: Reply<'ProtoHero_HeroResonanceReq'>): void {
    const { skillIndex, resonanceSks } = reply;
    const hero = HeroData.getHeroByUid(num(reply.heroUid));
    if (!hero) return;
    // The reply that ends an exchange may lack `resonanceUid`. Read the other hero's id from `hero.resonanceSks` then,
    // before `setHeroSk` overwrites this entry.
    const partner =
      HeroData.HeroUidToId(num(reply.resonanceUid)) || Number(hero.resonanceSks[skillIndex - 1]?.split(':')[0]);
    const ended = Requests.answered === 1;
    HeroData.setHeroSk(hero.id, skillIndex, resonanceSks);
    if (partner) HeroData.setHeroSk(partner, skillIndex, ended ? resonanceSks : `${hero.id}:0`);
    if (!ended) openPanel(PanelManageIdx.HERO_SKCHANGE_UPGRADE, { resp: reply });
    GameEventManager.eventMsg(API.ProtoHero_HeroResonanceReq, reply);
  }

  static recvOpenResonance(reply: Reply<'ProtoHero_HeroOpen3sResonanceLocationReq'>): void {
    GameEventManager.eventMsg(API.ProtoHero_HeroOpen3sResonanceLocationReq, reply);
  }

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
    HeroData.inst.isFloatWorld = true;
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
    for (const track of type ? [type] : [1, 2, 3, 4]) HeroData.HeroUnionUp(heroUid, track, lv, step);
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
    GameEventManager.event(GameEventType.HERO_ACTIVE, [0]);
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

  static recvNewHero({ heroDefId, haveGot }: Reply<'ProtoHero_HeroNewHeroReq'>): void {
    const isNew = !HeroData.getHeroAttributes(heroDefId);
    HeroLogic.getHeroMap[heroDefId] = isNew;
    if (isNew) {
      HeroData.newHeroID = heroDefId;
      HeroData.newActiveHeroID[heroDefId] = true;
    }
    const { PanelManage, SceneManage } = ManageBasis;
    const isRepeated =
      heroDefId === HeroLogic.lastDuplicateId && PanelManage.IsPanelShow(PanelManageIdx.COMMON_HERO_SHOW, true);
    if (
      isRepeated ||
      PanelManage.IsPanelShow(PanelManageIdx.PUB_DLG) ||
      PanelManage.IsPanelShow(PanelManageIdx.PUB_SHOW) ||
      SceneManage.CurrSceneID === SceneType.BATTLE
    )
      console.debug('no show it');
    else {
      HeroLogic.lastDuplicateId = isNew ? 0 : heroDefId;
      openPanel(PanelManageIdx.COMMON_HERO_SHOW, { heroID: heroDefId, isNew });
    }
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroDefId);
    if (!row) return;
    if (isNew && !SysGameConfig.GUIDE_ONGOING) HeroLogic.announceHeroSets(row);
    if (!haveGot) ManageBasis.DataStatistics?.HeroAmyGet(row, '英雄');
  }

  /** While the activity for hero sets runs, shows a message for each set to which the player can add the new hero. */
  private static announceHeroSets(hero: HeroRow): void {
    const activity = ManageBasis.ActivityLogic?.getDataByDefineID(HERO_SETS_ACTIVITY);
    if (activity?.status !== 1 || !FunctionManage.inst.IsOpenEx(activity.temActivityPlan.level1)) return;
    const { CoupleInfoMap, ExtraRewardMap } = ActivityHeroCoupleData.inst;
    for (const set of TemplateReader.getTemplateArray(TemplateReader.COUPLE_HERO)) {
      if (!hasId(set.hero, hero.id) || ExtraRewardMap[set.id] || CoupleInfoMap[set.id]?.includes(String(hero.id)))
        continue;
      openPanel(PanelManageIdx.COMMON_ACHIEVE, { tab: 3, strTitle: TemplateReader.getLanguageById(105769, hero.name) });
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
        return CharData.vipLv >= numberSetting(105027);
      case ListingRule.FEATURED:
        return HeroData.getIsShowAct(heroId) || HeroData.getIsShowAct(heroId, 1);
      case ListingRule.RECRUITABLE:
        return HeroLogic.judgeIsCanRecuit(heroId);
      case ListingRule.WISHES:
        return PubLogic.getOpenWishPosNumber() >= WISH_PLACES_NEEDED || RechargeLogic.isBuyZSK();
      default:
        return false;
    }
  }

  /** Heroes that the player does not own. `mode`: 0 returns those who need more souls, 1 those who can be activated. */
  static getNoTownedHero(mode = 0): (HeroRow & { hadNeedSoul: number })[] {
    return TemplateReader.getTemplateArray(TemplateReader.HERO).flatMap((row) => {
      if (HeroData.getHeroById(row.id) || !HeroLogic.getIsShowHero(row.id)) return [];
      const hadNeedSoul = CharData.getResValue(row.needSoul);
      const need = HeroData.getHeroSoulNum(row, TemplateReader.getTemplateById(TemplateReader.HEROSTAR, row.star), 1);
      const ready = need > 0 && hadNeedSoul >= need;
      return ready === (mode !== 0) ? [{ ...row, hadNeedSoul }] : [];
    });
  }

  /** All heroes that lists show. */
  static getAllSeeHero(): HeroRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.HERO).filter((row) => HeroLogic.getIsShowHero(row.id));
  }

  static judgeIsCanRecuit(heroId: number): boolean {
    if (PubLogic.isShowHeroByRateShow(heroId)) return true;
    return !TemplateReader.getTemplateArray(TemplateReader.RateShow).some(({ item, lv }) => {
      const [type, id] = item.split(':').map(Number);
      return type === GameDataConfig.COST_TYPE_HERO && id === heroId && lv !== 0 && lv > PubLogic.inst.m_data.recuitLv;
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

  static isShowRedPoint(): boolean {
    const waiting = HeroData.HeroGetArmyNum();
    const grouped = isOpen(FunctionManageIdx.TROOPS);
    return (
      HeroLogic.getNoTownedHero(1).length > 0 ||
      Object.values(HeroData.getHero()).some((hero) => HeroLogic.hasRedDot(hero, waiting && grouped)) ||
      (waiting && !grouped) ||
      HeroData.islevelWuSheng()
    );
  }

  private static hasRedDot(hero: HeroDataClass, troopsWait: boolean): boolean {
    const tabs = HeroData.btnSelectVis(hero);
    if (!tabs.length) return false;
    if (HeroData.getCanStarUP(hero) || HeroData.isShowQualityRedDot(hero)) return true;
    if (!HeroLogic.isBelongForce(hero.id)) return false;
    if (troopsWait && !hero.itArmy) return true;
    const best = HeroData.isBestFive(hero.id);
    return tabs.some((tab) => (best || TABS_MARKED_FOR_ALL_HEROES.includes(tab)) && HeroData.HeroGetRed(tab, hero));
  }

  /** For developers: refines the first troop type with a value below its maximum. Returns false if there is none. */
  static GMHeroCampRefinement2(): boolean {
    const troop = CampData.inst.getArmyData().find((entry) => entry.star >= 2 && fullValues(entry).includes(false));
    if (troop) {
      const locks = fullValues(troop);
      const skillLocks = [false, false, false, false];
      shareLocks(troop.id, [...locks, ...skillLocks]);
      CampLogic.sendBarrackRefinementSoldier({ id: troop.id }, locks, skillLocks);
    }
    return !!troop;
  }
}
