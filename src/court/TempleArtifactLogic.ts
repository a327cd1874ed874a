import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import type { RowOf } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import * as artifactDots from './artifactDots';
import * as artifactLevels from './artifactLevels';
import * as artifactProps from './artifactProps';
import { ARTIFACTS, acceptsKind, MAX_STONE_LEVEL } from './artifactRules';
import * as godStones from './godStones';
import * as ownArtifacts from './ownArtifacts';
import { artifactState, type Info, type StoneRecord } from './ownArtifacts';

const { API } = Proto;

/**
 * The nine artifacts of the temple: their requests and replies.
 * State and rules are in `ownArtifacts`, `artifactProps`, `artifactDots`, `artifactLevels` and `godStones`; the members
 * here only refer to them.
 */
export class TempleArtifactLogic {
  static readonly totalArtifactNum = ARTIFACTS.length;
  static readonly stoneMaxLv = MAX_STONE_LEVEL;
  /** Id by which `getDropFromById` finds the sources of god stones. */
  static readonly jumpID = 141;

  /**
   * The selected artifact and site (place for a god stone), the kinds of stones that fit the site, and the level of its
   * stone. `sortFunidStone` uses them.
   */
  static selectedTempleArtifact = 0;
  static selectedSelected = 0;
  static selectedFunid = '';
  static selectedStoneLv = 0;

  static get ArtiLv() {
    return artifactState.ArtiLv;
  }
  static get ArtiExp() {
    return artifactState.ArtiExp;
  }
  static get totalPower() {
    return artifactState.totalPower;
  }
  static get artifactPower() {
    return artifactState.artifactPower;
  }
  static get lastPower() {
    return artifactState.lastPower;
  }
  static get ArtifactData() {
    return artifactState.ArtifactData;
  }
  static get GodStoneData() {
    return artifactState.GodStoneData;
  }
  static get funidTempleData() {
    return artifactState.funidTempleData;
  }
  static get stoneRealData() {
    return artifactState.GodStoneData;
  }
  static get weaponData() {
    return artifactState.ArtifactData;
  }

  // Requests about artifacts

  static sendWeaponInfo(): void {
    Requests.send(API.ProtoWeapon_WeaponGetInfoReq);
  }

  static sendWeaponItemLv(steps?: number): void {
    Requests.send(API.ProtoWeapon_WeaponUseItemUpLvReq, steps ? { num: steps } : {}, { once: true });
  }

  static sendWeaponInlay({ site, stoneUid }: { site: number; stoneUid: number }): void {
    Requests.send(API.ProtoWeapon_WeaponInlayReq, { site, stoneUid: BigInt(stoneUid) }, { once: site });
  }

  static sendOneKeyInlayReq(weaponId: number): void {
    Requests.send(API.ProtoWeapon_WeaponOnKeyInlayReq, { weaponId }, { once: weaponId });
  }

  static sendWeaponSwallow({ masterStone, deputyStone }: { masterStone: number; deputyStone: number[] }): void {
    const body = { masterStone: BigInt(masterStone), deputyStone: deputyStone.map(BigInt) };
    Requests.send(API.ProtoWeapon_WeaponSwallowReq, body, { once: masterStone });
  }

  static sendQuenchingReq(weaponId: number, times: number): void {
    Requests.send(API.ProtoWeapon_WeaponQuenchingReq, { weaponId, num: times }, { once: weaponId });
  }

  static sendUpgradeStarReq(weaponId: number): void {
    Requests.send(API.ProtoWeapon_WeaponUpgradeStarReq, { weaponId }, { once: weaponId });
  }

  // Replies about artifacts

  static recvInfo(info: Info): void {
    ownArtifacts.keepInfo(info);
    GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
  }

  /**
   * Creates the handler of a reply with the new state of the artifacts. `eventMsg` lets windows animate the power
   * first; `event` then redraws them.
   */
  private static recvState(code: number): (info: Info) => void {
    return (info) => {
      ownArtifacts.keepInfo(info);
      GameEventManager.eventMsg(code, info);
      GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
    };
  }
  static readonly recvLevel = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponUseItemUpLvReq);
  static readonly recvInlay = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponInlayReq);
  static readonly recvOneKeyInlay = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponOnKeyInlayReq);
  static readonly recvSwallow = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponSwallowReq);

  static recvStones({ stoneInfos }: Reply<'ProtoWeapon_WeaponPushStoneInfoReq'>): void {
    ownArtifacts.keepStones(stoneInfos);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponPushStoneInfoReq);
  }

  static recvQuenching(reply: Reply<'ProtoWeapon_WeaponQuenchingReq'>): void {
    ownArtifacts.updateRefined(reply);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponQuenchingReq, reply);
  }

  static recvUpgradeStar(reply: Reply<'ProtoWeapon_WeaponUpgradeStarReq'>): void {
    ownArtifacts.updateRefined(reply);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponUpgradeStarReq, reply);
  }

  // Functions of `ownArtifacts` and other files, which callers can also find here

  static readonly clearData = ownArtifacts.clearData;
  static readonly WeaponInfoInit = ownArtifacts.keepInfo;
  static readonly getStoneMap = ownArtifacts.getStoneMap;
  static readonly getSkillByIdx = ownArtifacts.getSkillByIdx;
  static readonly getPowerByIdx = ownArtifacts.getPowerByIdx;
  static readonly gettLastPowerByIdx = ownArtifacts.gettLastPowerByIdx;
  static readonly getTemple = ownArtifacts.getTemple;
  static readonly getCuiLianLv = ownArtifacts.getCuiLianLv;
  static readonly getItOnBody = ownArtifacts.getItOnBody;
  static readonly getIsOnBodyByMap = ownArtifacts.getIsOnBodyByMap;
  static readonly stoneAt = ownArtifacts.stoneAt;
  static readonly getFunidStone = ownArtifacts.getFunidStone;
  static readonly getFunidArrStone = ownArtifacts.getFunidArrStone;
  static readonly isNull = ownArtifacts.isNull;
  static readonly getStoneByFunid = ownArtifacts.getFunidStone;

  static readonly getArtiLvById = artifactProps.getArtiLvById;
  static readonly getArtifactProp = artifactProps.getArtifactProp;
  static readonly getArenaArtifact = artifactProps.getArenaArtifact;
  static readonly getFundProp = artifactProps.getFundProp;
  static readonly transProp = artifactProps.transProp;

  static readonly getMaxLv = godStones.getMaxLv;
  static readonly getItemData = godStones.getItemData;
  static readonly getStoneD = godStones.getStoneD;
  static readonly getStoneData = godStones.getStoneData;
  static readonly sortStone = godStones.sortStone;

  static readonly redForCanUp = artifactDots.redForCanUp;
  static readonly isCanChange = artifactDots.isCanChange;
  static readonly singeleLevelUp = artifactDots.singeleLevelUp;
  static readonly isShowRedPoint = artifactDots.isShowRedPoint;
  static readonly isLevelUp = artifactDots.isLevelUp;
  static readonly getTempleUpgrade = artifactDots.getTempleUpgrade;
  static readonly getTemoleCL = artifactDots.getTemoleCL;
  static readonly isCanStarUp = artifactDots.isCanStarUp;
  static readonly getTempleCL = artifactDots.getTempleCL;
  static readonly getTempleCLStar = artifactDots.getTempleCLStar;
  static readonly getALLSingleRed = artifactDots.getALLSingleRed;
  static readonly getCLRed = artifactDots.getCLRed;
  static readonly getAllRedePoint = artifactDots.getAllRedePoint;
  static readonly getRedPoint = artifactDots.getCLRed;

  static readonly getMaxLevel = artifactLevels.getMaxLevel;

  /** Data of the level `lv`: with `mode` 1 its attributes, with 2 the price of the next level, otherwise its row. */
  static getArtifactLv(lv: number, mode: 1 | 2): string[];
  static getArtifactLv(lv: number): RowOf<'TempleLevel'> | undefined;
  static getArtifactLv(lv: number, mode?: 1 | 2) {
    if (mode === 1) return artifactLevels.attributesAt(lv);
    return mode === 2 ? [artifactLevels.costOfNext(lv)] : artifactLevels.levelRow(lv);
  }

  /** What the button for several levels offers: the number of levels, or with a `mode` other than 0 their price. */
  static getLv(count: number, lv: number, mode = 0): number {
    const { steps, price } = artifactLevels.levelsAtOnce(count, lv);
    return mode ? price : steps;
  }

  /** Always -1, which means "same id": the skill of an artifact keeps its id at every level. */
  static getSkillByLevelID(_artifact: number, _level: number): number {
    return -1;
  }

  static getThisStoneType(itype: unknown, kind: number, _artifact = 0, _site = 0): boolean {
    return acceptsKind(itype, kind);
  }

  static readonly getThisStoneTypeByMap = TempleArtifactLogic.getThisStoneType;

  /** Sort order: stones that would improve the selected site come before all others. */
  static sortFunidStone(a: StoneRecord, b: StoneRecord): number {
    const { selectedFunid, selectedStoneLv } = TempleArtifactLogic;
    const improves = ({ funid, stoneLv }: StoneRecord) =>
      acceptsKind(selectedFunid, funid) && stoneLv > selectedStoneLv;
    const isFirstBetter = improves(a);
    if (isFirstBetter !== improves(b)) return isFirstBetter ? -1 : 1;
    return godStones.sortStone(a, b);
  }
}
