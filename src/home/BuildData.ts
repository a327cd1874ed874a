import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { BuildCell, type ManorRecord } from './BuildCell';
import { type BuildCondition, conditionsOf } from './conditions';

const LEVEL_UP_SOUND = 131;
const NEEDS_BUILDING = 703034;
const PER_HOUR = 36;
const NO_BOUND = 99999;
const NEEDS_LEGION_PLOT = [3030, 3031, 3032, 3033];
/** Columns of the great hall's table: how many of a resource building it allows. */
const ALLOWED: Record<number, 'field' | 'house' | 'wood' | 'stone' | 'iron' | 'msilver' | 'mgold'> = {
  [D.BUILD_ID_NONG_TIAN]: 'field',
  [D.BUILD_ID_MIN_HU]: 'house',
  [D.BUILD_ID_FA_MU_CHANG]: 'wood',
  [D.BUILD_ID_CAI_SHI_CHANG]: 'stone',
  [D.BUILD_ID_TIE_KUANG_CHANG]: 'iron',
  [D.BUILD_ID_MI_YIN]: 'msilver',
  [D.BUILD_ID_SI_JIN]: 'mgold',
};

type Filter = number | 'lowest' | 'harvest' | undefined;

/** The city: its plots, what stands and is built on them, and what the next steps ask for. */
export class BuildData {
  private static _instance: BuildData | null = null;
  static m_nAutoCreateEndTime = 0;
  static m_strAutoCreateLog = '';
  static actSkinArray: number[] = [];

  /** By land id. */
  m_aryLandData: BuildCell[] = [];
  m_totalManorLineNum = 1;
  m_totaltechLineNum = 1;
  m_nSkinID = 1;
  /** The player has just paid for speed: the next level leads on to another building. */
  clickDoCd = false;

  static get instance(): BuildData {
    return (BuildData._instance ??= new BuildData());
  }

  receiveLogin(): void {}

  clearData(): void {
    Object.assign(this, {
      m_aryLandData: [],
      m_totalManorLineNum: 1,
      m_totaltechLineNum: 1,
      m_nSkinID: 1,
      clickDoCd: false,
    });
    BuildData.m_nAutoCreateEndTime = 0;
    BuildData.m_strAutoCreateLog = '';
  }

  // Filling

  initData(records: readonly ManorRecord[]): void {
    const again = this.m_aryLandData.length > 0;
    const before = this.m_aryLandData;
    this.m_aryLandData = [];
    for (const row of TemplateReader.getTemplateArray(TemplateReader.BUILD)) {
      if (row.subfun !== '0' || row.type >= D.BUILD_TYPE_SHELTER) continue;
      const place = TemplateReader.getTemplateArray(TemplateReader.BUILD_MAP_CONFIG).find(
        (config) => config.bid === row.id,
      );
      const land = (place?.id ?? 0) % 1000;
      if (land)
        this.m_aryLandData[land] =
          before[land]?.id === row.id ? before[land] : BuildCell.create(row.id, land, this.m_nSkinID);
    }
    for (const record of records) {
      const held = before[record.manorId];
      held?.update(record);
      this.m_aryLandData[record.manorId] = held ?? BuildCell.createByMsg(record, this.m_nSkinID);
    }
    this.unlockLand();
    this.updateBuildLock();
    if (!again) return;
    for (const land of this.getLandList()) GameEventManager.event(E.BUILD_UPDATE, { landID: land.landID });
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  updateData(record: ManorRecord): void {
    const landID = record.manorId;
    const land = this.m_aryLandData[landID];
    const boomShown = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM);
    if (!land) {
      const added = BuildCell.createByMsg(record, this.m_nSkinID);
      this.m_aryLandData[landID] = added;
      GameEventManager.event(E.BUILD_UPLEVEL, { landID });
      GameEventManager.event(E.BUILD_LAND_UNLOCK, added);
      this.unlockLand();
      if (boomShown) GameEventManager.event(E.BOOM_UPDATE, { landID });
      return;
    }
    const { level, id } = land;
    land.update(record);
    const risen = land.level > level;
    if (risen) QF_SoundManager.playOtherSound(LEVEL_UP_SOUND);
    this.unlockLand();
    if (risen) this.leadOn(land);
    this.updateBuildLock();
    if (risen) {
      this.popUplevelTip(land.id, land.level - 1, num(record.addProsperity));
      GameEventManager.event(E.BUILD_UPLEVEL, { landID });
      if (land.id === D.BUILD_ID_TAX) ManageBasis.classes.TaxesLogic.sendGetInfo();
    }
    GameEventManager.event(E.BUILD_UPDATE, { landID });
    if (boomShown && risen && boomOf(land.id, land.level) > boomOf(id, level))
      GameEventManager.event(E.BOOM_UPDATE, { landID });
  }

  /** A higher hall shows the plots that it opens; bought speed leads to the next building. */
  private leadOn(land: BuildCell): void {
    const { PanelManage } = ManageBasis;
    const free =
      !SysGameConfig.GUIDE_ONGOING &&
      (PanelManage.IsPanelShow(PanelManageIdx.BUILD_UPLEVEL_CD_WND) || !PanelManage.IsNoMainUIShow());
    if (land.id === D.BUILD_ID_DA_DIAN) {
      const opened = Number(String(hallRow(land.level)?.unlock ?? '').split(',')[0]);
      if (free && opened && this.m_aryLandData[opened]) GameEventManager.event(E.BUILD_SEE_BUILD_LAND, opened);
      return;
    }
    if (this.clickDoCd && free) GameEventManager.event(E.BUILD_QUEUE_GOTO_BUILD);
    this.clickDoCd = false;
  }

  removeBuild(landID: number): void {
    const land = this.m_aryLandData[landID];
    if (!land) return;
    const empty = BuildCell.create(D.BUILD_ID_KONG_DI, landID, this.m_nSkinID);
    this.m_aryLandData[landID] = empty;
    GameEventManager.event(E.BUILD_REMOVE, { landID });
  }

  // Plots

  get hallLevel(): number {
    return this.getBuildInfoByLandID()?.level ?? 0;
  }

  unlockLand(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_LAND)) return;
    const hall = this.hallLevel;
    const show = (landID: number, kind: number, nUnlockLevel = 0) => {
      const land = BuildCell.create(kind, landID, this.m_nSkinID);
      land.nUnlockLevel = nUnlockLevel;
      this.m_aryLandData[landID] = land;
      GameEventManager.event(E.BUILD_LAND_UNLOCK, land);
    };
    for (const land of this.getLandList())
      if (land.id === D.BUILD_ID_NEXT_KONG_DI && hall >= land.nUnlockLevel) show(land.landID, D.BUILD_ID_KONG_DI);
    for (const row of hallRows()) {
      const ids = splitList(row.unlock).map(Number);
      const closed = row.lv > hall;
      for (const id of ids)
        if (!this.m_aryLandData[id])
          show(id, closed ? D.BUILD_ID_NEXT_KONG_DI : D.BUILD_ID_KONG_DI, closed ? row.lv : 0);
      if (closed && ids.length) return;
    }
  }

  updateBuildLock(): void {
    let changed = false;
    for (const land of this.getLandList()) {
      if (land.isLockBuild !== BuildData.isLevelupNotcontainRes(land.landID, true)) continue;
      land.isLockBuild = !land.isLockBuild;
      changed = true;
      GameEventManager.event(E.BUILD_UPDATE, { landID: land.landID });
    }
    if (changed) GameEventManager.event(E.BUILD_UNLOCK_UPDATE);
  }

  getLandList(): BuildCell[] {
    return this.m_aryLandData.filter(Boolean);
  }

  getBuildInfoByLandID(landID: number = D.BUILD_ID_DA_DIAN): BuildCell | undefined {
    return this.m_aryLandData[landID];
  }

  /** Of several the highest one. */
  static getBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return BuildData.instance.getMAXLevelBuildInfoByBuildID(NO_BOUND, buildId);
  }

  getBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return BuildData.getBuildInfoByBuildID(buildId);
  }

  getBuildArrayByBuildID(buildId: number): BuildCell[] {
    return this.getLandList().filter((land) => land.id === buildId);
  }

  getMinLevelBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return pick(this.getBuildArrayByBuildID(buildId), (a, b) => a.level < b.level);
  }

  getMAXLevelBuildInfoByBuildID(_level: number, buildId: number): BuildCell | undefined {
    return pick(this.getBuildArrayByBuildID(buildId), (a, b) => a.level > b.level);
  }

  getBuildByBuildID(buildId: number, filter?: Filter | string): BuildCell | undefined {
    return this.choose((land) => land.id === buildId, filter);
  }

  getBuildByBuildKey(key: string, value: number | string, filter?: Filter | string): BuildCell | undefined {
    return this.choose(
      (land) => String((land.temBuild as Record<string, unknown> | undefined)?.[key]) === String(value),
      filter,
    );
  }

  getBuildByBuildType(type: number, filter?: Filter | string): BuildCell | undefined {
    return this.getBuildByBuildKey('type', type, filter);
  }

  private choose(matches: (land: BuildCell) => boolean, filter?: Filter | string): BuildCell | undefined {
    const harvest = filter === 'harvest';
    const bound = filter === undefined || filter === '' || Number.isNaN(Number(filter)) ? NO_BOUND : Number(filter);
    const found = this.getLandList().filter(
      (land) => matches(land) && land.level < bound && (!harvest || land.isHarvest()),
    );
    const best = pick(found, (a, b) => (filter === 'lowest' ? a.level < b.level : a.level > b.level));
    if (best || harvest) return best;
    const first = (id: number) => this.getLandList().find((land) => land.id === id);
    return first(D.BUILD_ID_KONG_DI) ?? first(D.BUILD_ID_NEXT_KONG_DI);
  }

  // Queues: read from the plots, so that they are right in every scene

  getBuildQueue(): (number | undefined)[] {
    return [1, 2].map(
      (queue) => this.getLandList().find((land) => land.buildQueueIdx === queue && land.upgradeEndTime)?.landID,
    );
  }

  get m_buildQueAry(): boolean[] {
    return this.getBuildQueue().map((land, i) => land === undefined && i < this.m_totalManorLineNum);
  }

  get m_techQueAry(): boolean[] {
    return [0, 1].map((i) => i < this.m_totaltechLineNum && !ManageBasis.classes.TechLogic.isQueueBusy(i + 1));
  }

  get m_buildIDNow(): number {
    return this.getBuildQueue()[0] ?? 0;
  }

  get m_techIDNow(): number {
    const tech = ManageBasis.classes.TechLogic.data.getTechQueueIdx()[2];
    return tech === -1 ? 0 : tech.techID;
  }

  static getTechQueUseNum(): boolean {
    return BuildData.instance.m_techQueAry.some(Boolean);
  }

  isHarvest(): boolean {
    return this.getLandList().some((land) => land.isHarvest());
  }

  // Conditions

  static getBuildUpLevelNeedItemEx(landID: number, buildId: number, level: number): BuildCondition[] {
    return conditionsOf(landID, buildId, level, (id) => BuildData.getBuildInfoByBuildID(id)?.level ?? 0);
  }

  static getBuildUpLevelNeedItem(landID: number, unlock = false): BuildCondition[] {
    const land = BuildData.instance.m_aryLandData[landID];
    return land ? BuildData.getBuildUpLevelNeedItemEx(landID, land.id, unlock ? 1 : land.level + 1) : [];
  }

  static isLevelupNotcontainRes(landID: number, unlock = false): boolean {
    const land = BuildData.instance.m_aryLandData[landID];
    if (!land) return false;
    if (!TemplateReader.getBuildLevelById(land.id, unlock ? 1 : land.level + 1)) return unlock;
    return BuildData.getBuildUpLevelNeedItem(landID, unlock).every(
      ({ ok, type }) => ok || type === D.BUILD_UPLEVEL_NEED_ITEM,
    );
  }

  static isLevelup(landID: number): boolean {
    return BuildData.isLevelupNotcontainRes(landID) && BuildData.getBuildUpLevelNeedItem(landID).every(({ ok }) => ok);
  }

  static isUnLock(landID: number, tell = false): boolean {
    const land = BuildData.instance.m_aryLandData[landID];
    if (!land) return false;
    if (tell && land.isLockBuild) {
      for (const condition of BuildData.getBuildUpLevelNeedItem(landID, true)) {
        if (condition.ok) continue;
        if (condition.type === D.BUILD_UPLEVEL_NEED_JIAN_ZHU)
          prompt(NEEDS_BUILDING, condition.buildName, condition.need_value);
        else if (condition.type === D.BUILD_UPLEVEL_NEED_PLAYER_LEVEL) {
          openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
            itemID: D.RESOURCE_ID_EXP,
            memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, condition.need_value, land.name),
          });
        }
      }
    }
    return !land.isLockBuild;
  }

  isAllMaxLevel(): boolean {
    return !this.getLandList().some(
      (land) => !land.isPlot && TemplateReader.getBuildLevelById(land.id, land.level + 1),
    );
  }

  // Resource buildings

  static getBuildCreateValue(buildId: number, most = false): number {
    const rows = hallRows();
    const row = most ? rows.at(-1) : hallRow(BuildData.instance.hallLevel);
    const column = ALLOWED[buildId];
    return column && row ? row[column] : 0;
  }

  static getBuildValue(buildId: number): number {
    return BuildData.instance.getBuildArrayByBuildID(buildId).length;
  }

  static changeKongDiID(landID: number): number {
    const land = BuildData.instance.m_aryLandData[landID];
    if (land?.id !== D.BUILD_ID_KONG_DI) return land?.id ?? 0;
    const season =
      ManageBasis.CrossServerLogic?.isCrossService() && NEEDS_LEGION_PLOT.includes(Number(land.m_temMapConfig?.id));
    const candidates = [
      ...(season ? [D.BUILD_ID_MI_YIN, D.BUILD_ID_SI_JIN] : []),
      ...range(D.BUILD_ID_NONG_TIAN, D.BUILD_ID_TIE_KUANG_CHANG),
    ];
    return candidates.find((id) => BuildData.getBuildValue(id) < BuildData.getBuildCreateValue(id)) ?? land.id;
  }

  static turnToMInBuild(level = 1, suffix?: string | number, mode = 'res'): void {
    const { instance } = BuildData;
    const lowest = range(D.BUILD_ID_NONG_TIAN, D.BUILD_ID_TIE_KUANG_CHANG)
      .map((id) => instance.getMinLevelBuildInfoByBuildID(id))
      .find((land) => land && land.level < level);
    const single =
      mode === 'all'
        ? range(D.BUILD_ID_DA_DIAN, D.BUILD_ID_BATTLE)
            .map((id) => BuildData.getBuildInfoByBuildID(id))
            .find(
              (land) =>
                land &&
                land.level < level &&
                !land.isLockBuild &&
                String(land.temBuild?.subfun).split(',').includes('2'),
            )
        : undefined;
    const land =
      lowest ??
      single ??
      instance.getBuildArrayByBuildID(D.BUILD_ID_KONG_DI)[0] ??
      instance.getBuildArrayByBuildID(D.BUILD_ID_NEXT_KONG_DI)[0];
    if (land) GameEventManager.event(E.BUILD_OPEN, suffix === undefined ? land.landID : `${land.landID}_${suffix}`);
  }

  // What a level brings

  static getEffectString(buildId: number, level: number): string[] {
    return [
      `${TemplateReader.getLanguageById(Text.PROSPERITY)}+${boomOf(buildId, level)}`,
      ...effectsOf(buildId, level).map(({ text }) => text),
    ];
  }

  /** Floats up when a level is reached. */
  popUplevelTip(buildId: number, before: number, prosperity = 0): void {
    const known = new Set(effectsOf(buildId, before).map(({ text }) => text));
    const lines = effectsOf(buildId, before + 1)
      .map(({ text }) => text)
      .filter((text) => !known.has(text));
    if (prosperity > 0) lines.push(`${TemplateReader.getLanguageById(Text.PROSPERITY)} +${prosperity}`);
    if (lines.length) prompt(lines.join('  '));
  }

  isHaveAutoCreateResult(): boolean {
    return false;
  }
}

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const hallRows = () => TemplateReader.getTemplateArray(TemplateReader.BUILD_NUM);
const hallRow = (level: number) => hallRows().find((row) => row.lv === level);
const boomOf = (buildId: number, level: number) => TemplateReader.getBuildLevelById(buildId, level)?.boom ?? 0;

function pick(lands: BuildCell[], better: (a: BuildCell, b: BuildCell) => boolean): BuildCell | undefined {
  return lands.reduce<BuildCell | undefined>((best, land) => (!best || better(land, best) ? land : best), undefined);
}

function effectsOf(buildId: number, level: number): { key: string; text: string }[] {
  return splitList(TemplateReader.getBuildLevelById(buildId, level)?.param).flatMap((entry) => {
    const at = entry.indexOf(':');
    const [kind, value] = [Number(entry.slice(0, at)), entry.slice(at + 1)];
    if (kind === D.BUILD_UPLEVEL_PARAM_LANGUAGE)
      return [{ key: 'language', text: TemplateReader.getLanguageById(value) }];
    if (kind !== D.BUILD_UPLEVEL_PARAM_PROPERTYS && kind !== D.BUILD_UPLEVEL_PARAM_PROPERTY) return [];
    const [key, percent, fixed] = value.split('_');
    const produces = key.startsWith(D.PROPENTY_S_TYPE_M);
    const amount =
      Number(percent) > 0
        ? `${Number(percent) / 100}%`
        : produces
          ? `${ComFunConfig.frameValue(Number(fixed) * PER_HOUR)}/${TemplateReader.getLanguageById(Text.HOUR)}`
          : ComFunConfig.frameValue(Number(fixed));
    return [{ key, text: `${TemplateReader.getPropertyToNameEx(value)}+${amount}` }];
  });
}
