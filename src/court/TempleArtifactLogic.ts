import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import {
  addProp,
  ARTIFACTS,
  artifactSums,
  fits,
  isSkillStone,
  SITES,
  stoneItem,
  type Sums,
  TOP_STONE,
} from './artifactRules';

const { API } = Proto;
const MOST_STEPS = 5;

type ItemRow = RowOf<'Item'>;
type Info = Reply<'ProtoWeapon_WeaponGetInfoReq'>;
export type Artifact = Info['powerInfo'][0] & { realLv: number };

/** A god stone, set or loose. */
export interface StoneRecord {
  stoneUid: number;
  stoneLv: number;
  stoneExp: number;
  funid: number;
  temItem: ItemRow;
}

export const artifactRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
const level = (lv: number) => TemplateReader.getTemplateById(TemplateReader.TEMPLE_LEVEL, lv);
const isReached = (id: number) => CharData.lv >= (artifactRow(id)?.needlv ?? Infinity);

/** The temple's nine artifacts, their level, and the stones that stand in their sites. */
export class TempleArtifactLogic {
  static readonly totalArtifactNum = ARTIFACTS.length;
  static readonly stoneMaxLv = TOP_STONE;
  /** Where stones are found. */
  static readonly jumpID = 141;

  static ArtiLv = 1;
  static ArtiExp = 0;
  static totalPower = 0;
  static artifactPower: Artifact[] = [];
  static lastPower: Record<number, number> = {};
  /** Site to stone; 0 is empty. */
  static ArtifactData: Record<number, number> = {};
  static GodStoneData = new Map<number, StoneRecord>();
  static funidTempleData = new Map<number, StoneRecord[]>();

  /** What the list of stones is sorted for. */
  static selectedTempleArtifact = 0;
  static selectedSelected = 0;
  static selectedFunid = '';
  static selectedStoneLv = 0;

  static clearData(): void {
    TempleArtifactLogic.ArtiLv = 1;
    TempleArtifactLogic.ArtiExp = 0;
    TempleArtifactLogic.totalPower = 0;
    TempleArtifactLogic.artifactPower = [];
    TempleArtifactLogic.lastPower = {};
    TempleArtifactLogic.ArtifactData = {};
    TempleArtifactLogic.GodStoneData = new Map();
    TempleArtifactLogic.funidTempleData = new Map();
  }

  static get stoneRealData(): Map<number, StoneRecord> {
    return TempleArtifactLogic.GodStoneData;
  }

  static get weaponData(): Record<number, number> {
    return TempleArtifactLogic.ArtifactData;
  }

  // What the player asks for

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

  // What the server says

  static WeaponInfoInit(info: Info): void {
    const own = TempleArtifactLogic;
    own.lastPower = Object.fromEntries(own.artifactPower.map(({ id, power }) => [id, power]));
    own.ArtiLv = info.lv || 1;
    own.ArtiExp = info.exp;
    own.totalPower = info.totalPower;
    for (const { weaponId, stoneUid } of info.weaponInfos) own.ArtifactData[weaponId] = num(stoneUid);
    own.keepStones(info.stoneInfos);
    own.artifactPower = info.powerInfo.map((one) => ({ ...one, realLv: own.skillLevel(one.id) }));
  }

  private static keepStones(stones: Info['stoneInfos']): void {
    const own = TempleArtifactLogic;
    own.GodStoneData = new Map();
    for (const { stoneUid, stoneLv, stoneExp, funid } of stones) {
      const temItem = own.getItemData(funid, stoneLv);
      if (temItem) own.GodStoneData.set(num(stoneUid), { stoneUid: num(stoneUid), stoneLv, stoneExp, funid, temItem });
    }
    own.getStoneMap();
  }

  /** Loose stones by their kind. */
  static getStoneMap(): Map<number, StoneRecord[]> {
    const own = TempleArtifactLogic;
    const set = new Set(Object.values(own.ArtifactData));
    own.funidTempleData = new Map();
    for (const stone of own.GodStoneData.values()) {
      if (set.has(stone.stoneUid)) continue;
      const kind = own.funidTempleData.get(stone.funid) ?? [];
      kind.push(stone);
      own.funidTempleData.set(stone.funid, kind);
    }
    return own.funidTempleData;
  }

  private static skillLevel(artifact: number): number {
    const teacher = SITES.map((site) => TempleArtifactLogic.stoneAt(artifact + site)).find(
      (stone) => stone && isSkillStone(stone.funid),
    );
    return teacher ? teacher.temItem.level + 1 : 1;
  }

  static recvInfo(info: Info): void {
    TempleArtifactLogic.WeaponInfoInit(info);
    GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
  }

  /** The power rolls to its new number first, then the windows are built anew. */
  private static recvState(code: number): (info: Info) => void {
    return (info) => {
      TempleArtifactLogic.WeaponInfoInit(info);
      GameEventManager.eventMsg(code, info);
      GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
    };
  }
  static readonly recvLevel = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponUseItemUpLvReq);
  static readonly recvInlay = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponInlayReq);
  static readonly recvOneKeyInlay = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponOnKeyInlayReq);
  static readonly recvSwallow = TempleArtifactLogic.recvState(API.ProtoWeapon_WeaponSwallowReq);

  static recvStones({ stoneInfos }: Reply<'ProtoWeapon_WeaponPushStoneInfoReq'>): void {
    TempleArtifactLogic.keepStones(stoneInfos);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponPushStoneInfoReq);
  }

  static recvQuenching(reply: Reply<'ProtoWeapon_WeaponQuenchingReq'>): void {
    TempleArtifactLogic.refine(reply);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponQuenchingReq, reply);
  }

  static recvUpgradeStar(reply: Reply<'ProtoWeapon_WeaponUpgradeStarReq'>): void {
    TempleArtifactLogic.refine(reply);
    GameEventManager.eventMsg(API.ProtoWeapon_WeaponUpgradeStarReq, reply);
  }

  private static refine({ weaponId, rank, propMap }: Reply<'ProtoWeapon_WeaponQuenchingReq'>): void {
    const artifact = TempleArtifactLogic.getSkillByIdx(weaponId);
    if (artifact) {
      artifact.rank = rank;
      artifact.propMap = propMap;
    }
  }

  // The level that all artifacts share

  static getMaxLevel(): number {
    return TemplateReader.getTemplateArray(TemplateReader.TEMPLE_LEVEL).length;
  }

  static getArtifactLv(lv: number, mode: 1 | 2): string[];
  static getArtifactLv(lv: number): RowOf<'TempleLevel'> | undefined;
  static getArtifactLv(lv: number, mode?: 1 | 2) {
    if (mode === 1) return splitList(level(lv)?.prop);
    if (mode === 2) return splitList(level(Math.min(lv + 1, TempleArtifactLogic.getMaxLevel()))?.cost);
    return level(lv);
  }

  /** How many steps the bag pays from a level on, as the button for several offers them; mode 1 answers their price. */
  static getLv(count: number, lv: number, mode = 0): number {
    const top = TempleArtifactLogic.getMaxLevel();
    let sum = 0;
    for (let step = 1; step <= MOST_STEPS; step++) {
      const price = Number(String(level(Math.min(lv + step, top))?.cost).split(':')[2]) || 0;
      if (step >= 3 && sum <= count && count < sum + price) return mode ? sum : step - 1;
      sum += price;
    }
    return mode ? sum : MOST_STEPS;
  }

  static redForCanUp(): boolean {
    const own = TempleArtifactLogic;
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) || own.ArtiLv >= own.getMaxLevel()) return false;
    return canPay(own.getArtifactLv(own.ArtiLv, 2)[0]);
  }

  // Attributes

  static getArtiLvById(artifact: number): number {
    return artifactRow(artifact)?.needlv ?? Infinity;
  }

  static getArtifactProp(artifact: number): Sums {
    const row = artifactRow(artifact);
    const stones = SITES.flatMap((site) => TempleArtifactLogic.stoneAt(artifact + site) ?? []);
    return row
      ? artifactSums(
          row,
          stones.map(({ funid, temItem }) => ({ kind: funid, data: temItem.data })),
        )
      : new Map();
  }

  static getArenaArtifact(artifacts: readonly number[]): ReturnType<typeof TempleArtifactLogic.transProp> {
    const sums: Sums = new Map();
    for (const id of artifacts.filter(isReached))
      for (const [name, { per, base }] of TempleArtifactLogic.getArtifactProp(id))
        addProp(sums, `${name.split(':')[0]}_${per}_${base}`, name.split(':')[1]);
    return TempleArtifactLogic.transProp(sums);
  }

  static getFundProp(lv: number): ReturnType<typeof TempleArtifactLogic.transProp> {
    const sums: Sums = new Map();
    const texts = splitList(level(Math.min(lv, TempleArtifactLogic.getMaxLevel()))?.prop);
    for (const id of ARTIFACTS.filter(isReached)) texts.push(...splitList(artifactRow(id)?.prop));
    for (const text of texts) addProp(sums, text);
    return TempleArtifactLogic.transProp(sums);
  }

  static transProp(sums: Sums): [{ per: number; base: number }, string][] {
    return [...sums].map(([name, sum]) => [sum, name]);
  }

  // Single artifacts and stones

  static getSkillByIdx(artifact: number): Artifact | undefined {
    return TempleArtifactLogic.artifactPower.find(({ id }) => id === artifact);
  }

  static getPowerByIdx(artifact: number): number {
    return TempleArtifactLogic.getSkillByIdx(artifact)?.power ?? 0;
  }

  static gettLastPowerByIdx(artifact: number): number {
    return TempleArtifactLogic.lastPower[artifact] ?? 0;
  }

  /** The skill keeps its id at every level. */
  static getSkillByLevelID(_artifact: number, _level: number): number {
    return -1;
  }

  static getTemple(artifact: number): number {
    return TempleArtifactLogic.getSkillByIdx(artifact)?.realLv ?? 1;
  }

  static getCuiLianLv(): Artifact | undefined {
    return [...TempleArtifactLogic.artifactPower].sort((a, b) => b.rank - a.rank)[0];
  }

  static getItOnBody(uid: number): StoneRecord | undefined {
    return TempleArtifactLogic.GodStoneData.get(uid);
  }

  static getIsOnBodyByMap(uid: number): StoneRecord | undefined {
    return Object.values(TempleArtifactLogic.ArtifactData).includes(uid)
      ? TempleArtifactLogic.getItOnBody(uid)
      : undefined;
  }

  static stoneAt(site: number): StoneRecord | undefined {
    return TempleArtifactLogic.getItOnBody(TempleArtifactLogic.ArtifactData[site] ?? 0);
  }

  static getFunidStone(kind: number): StoneRecord[] {
    return TempleArtifactLogic.funidTempleData.get(kind) ?? [];
  }

  static readonly getStoneByFunid = TempleArtifactLogic.getFunidStone;

  static getFunidArrStone(itype: unknown): StoneRecord[] {
    return splitList(itype).flatMap((kind) => TempleArtifactLogic.getFunidStone(Number(kind)));
  }

  static getMaxLv(lv: number, stones: readonly StoneRecord[]): number {
    const [best] = stones.filter(({ stoneLv }) => stoneLv > lv).sort((a, b) => b.stoneLv - a.stoneLv);
    return best?.stoneUid ?? 0;
  }

  static getItemData(kind: number, lv: number): ItemRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.ITEM, stoneItem(kind, Math.min(lv, TOP_STONE)));
  }

  /** Every stone that teaches a skill; its data is the realm and the level of the skill. */
  static getStoneD(): ItemRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.ITEM).filter(
      ({ type, funid }) => type === GameDataConfig.ITEM_TYPE_GSTONE && isSkillStone(funid),
    );
  }

  static getStoneData(country: number, lv: number, rows: readonly ItemRow[]): ItemRow | undefined {
    return rows.find((row) => row.level === lv && Number(row.data.split(':')[0]) === country);
  }

  static getThisStoneType(itype: unknown, kind: number, _artifact = 0, _site = 0): boolean {
    return fits(itype, kind);
  }

  static readonly getThisStoneTypeByMap = TempleArtifactLogic.getThisStoneType;

  static isNull(artifact: number): boolean {
    return !SITES.some((site) => TempleArtifactLogic.ArtifactData[artifact + site]);
  }

  /** The best first. */
  static sortStone(a: StoneRecord, b: StoneRecord): number {
    return b.stoneLv - a.stoneLv || a.funid - b.funid || b.stoneExp - a.stoneExp || a.stoneUid - b.stoneUid;
  }

  /** What would improve the selected site first. */
  static sortFunidStone(a: StoneRecord, b: StoneRecord): number {
    const own = TempleArtifactLogic;
    const improves = ({ funid, stoneLv }: StoneRecord) =>
      own.getThisStoneType(own.selectedFunid, funid) && stoneLv > own.selectedStoneLv;
    const first = improves(a);
    const second = improves(b);
    if (first !== second) return first ? -1 : 1;
    return first ? own.sortStone(a, b) : b.stoneLv - a.stoneLv || a.funid - b.funid || b.stoneExp - a.stoneExp;
  }

  // Red dots

  static isCanChange(site: number): boolean {
    const own = TempleArtifactLogic;
    if (own.ArtifactData[site] === undefined || !isReached(site)) return false;
    const lv = own.stoneAt(site)?.temItem.level ?? 0;
    return own.getFunidArrStone(artifactRow(site)?.itype).some(({ stoneLv }) => stoneLv > lv);
  }

  static singeleLevelUp(site: number): boolean {
    const own = TempleArtifactLogic;
    const stone = own.stoneAt(site);
    if (!stone || stone.stoneLv >= TOP_STONE) return false;
    const row = (lv: number) => TemplateReader.getTemplateById(TemplateReader.TEMPLE_STONELv, lv);
    const need = row(stone.stoneLv + 1)?.exp ?? Infinity;
    const worth = own
      .getFunidStone(stone.funid)
      .filter(({ stoneLv }) => stoneLv <= stone.stoneLv)
      .reduce((sum, { stoneLv, stoneExp }) => sum + stoneExp + (row(stoneLv)?.exp1 ?? 0), stone.stoneExp);
    return worth >= need;
  }

  static isShowRedPoint(artifact: number): boolean {
    return SITES.some((site) => TempleArtifactLogic.isCanChange(artifact + site));
  }

  static isLevelUp(artifact: number): boolean {
    return SITES.some((site) => TempleArtifactLogic.singeleLevelUp(artifact + site));
  }

  static getTempleUpgrade(artifact: number, star: number): RowOf<'TempleWepCLUpgrade'>[] {
    return TemplateReader.getTemplateArray(TemplateReader.TEMPLEWEPCL_UPGRADE, { gp: 10 * artifact + star });
  }

  static getTemoleCL(group: number): RowOf<'TempleWepCL'>[] {
    return TemplateReader.getTemplateArray(TemplateReader.TEMPLEWEPCL, { gp: group });
  }

  /** Whether refining has brought all that its star allows. */
  static isCanStarUp(artifact: number): boolean {
    const own = TempleArtifactLogic.getSkillByIdx(artifact);
    return (
      !!own &&
      TempleArtifactLogic.getTemoleCL(10 * artifact + own.rank).every(
        ({ property, max }) => (own.propMap[property] ?? 0) >= max,
      )
    );
  }

  static getTempleCL(artifact: number): boolean {
    const own = TempleArtifactLogic.getSkillByIdx(artifact);
    if (!own || own.rank > SysGameConfig.HERO_MAX_STAR) return false;
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH)) return false;
    const [row] = TempleArtifactLogic.getTemoleCL(10 * artifact + own.rank);
    return !!row && canPay(splitList(row.cost)[0]);
  }

  static getTempleCLStar(artifact: number): boolean {
    const own = TempleArtifactLogic.getSkillByIdx(artifact);
    if (!own || own.rank >= GameDataConfig.HERO_STAR) return false;
    const [row] = TempleArtifactLogic.getTempleUpgrade(artifact, Math.min(own.rank + 1, SysGameConfig.HERO_MAX_STAR));
    return !!row && splitList(row.cost).every((cost) => canPay(cost));
  }

  private static canRefine(artifact: number): boolean {
    const own = TempleArtifactLogic;
    return own.isCanStarUp(artifact) ? own.getTempleCLStar(artifact) : own.getTempleCL(artifact);
  }

  static getALLSingleRed(artifact: number): boolean {
    if (!artifactRow(artifact) || !isReached(artifact)) return false;
    const own = TempleArtifactLogic;
    return own.isLevelUp(artifact) || own.isShowRedPoint(artifact) || own.canRefine(artifact);
  }

  static getCLRed(): boolean {
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) &&
      ARTIFACTS.some((id) => isReached(id) && TempleArtifactLogic.canRefine(id))
    );
  }

  static getAllRedePoint(): boolean {
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) &&
      ARTIFACTS.some(TempleArtifactLogic.getALLSingleRed)
    );
  }

  static getRedPoint(): boolean {
    return TempleArtifactLogic.getCLRed();
  }
}
