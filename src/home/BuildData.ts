import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { itemName } from '../core/names';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { BagData } from '../items/BagData';
import { BagLogic, type ItemUse } from '../items/BagLogic';
import { CharData } from '../player/CharData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { BuildCell, type ManorRecord } from './BuildCell';
import { decodeLevel, effectGains, effectTexts } from './buildingEffects';
import { type BuildCondition, conditionsOf, obstacleOf } from './conditions';
import { range, ConditionKind } from './rules';
import {
  LIMIT_COLUMNS,
  buildingsFor,
  type Candidate,
  compareCandidates,
  isSeasonPlace,
  MOST_AUTOMATIC,
  Obstacle,
} from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BuildingId } from './BuildingId';

const LEVEL_UP_SOUND = 131;
const NEEDS_BUILDING_TEXT = 703034;
const TIP_HEIGHT = 285;
const NO_BOUND = 99999;
const NO_ROOM_TEXT = 713066;
const NOTHING_TO_BUILD_TEXT = 713068;
const ASK_TO_BUY_TEXT = 1106129;
const ALL_BUILT = -1;
const CONDITION_TYPES: Record<Obstacle, number> = {
  [Obstacle.NONE]: 0,
  [Obstacle.RESOURCES]: ConditionKind.RESOURCE,
  [Obstacle.BUILDING]: ConditionKind.BUILDING,
  [Obstacle.PLAYER_LEVEL]: ConditionKind.PLAYER_LEVEL,
  [Obstacle.TOP_LEVEL]: ALL_BUILT,
};
type Filter = number | 'lowest' | 'harvest' | undefined;

/** Data of the player's city: its plots, buildings and queues, and the conditions for the next levels. */
export class BuildData {
  private static _instance: BuildData | null = null;
  static m_nAutoCreateEndTime = 0;
  static m_strAutoCreateLog = '';
  static actSkinArray: number[] = [];

  /** Plots by land id. */
  m_aryLandData: BuildCell[] = [];
  m_totalManorLineNum = 1;
  m_totaltechLineNum = 1;
  m_nSkinID = 1;
  /**
   * Whether the player has paid to speed up the running construction. If so, the map shows the next building to upgrade
   * when the construction has ended.
   */
  clickDoCd = false;

  static get instance(): BuildData {
    return (BuildData._instance ??= new BuildData());
  }

  receiveLogin(): void {}

  clearData(): void {
    this.m_aryLandData = [];
    this.m_totalManorLineNum = 1;
    this.m_totaltechLineNum = 1;
    this.m_nSkinID = 1;
    this.clickDoCd = false;
    BuildData.m_nAutoCreateEndTime = 0;
    BuildData.m_strAutoCreateLog = '';
  }

  // Storing data from the server

  initData(records: readonly ManorRecord[]): void {
    const isReload = this.m_aryLandData.length > 0;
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
      if (!record.buildId) continue;
      const existing = before[record.manorId];
      existing?.update(record);
      this.m_aryLandData[record.manorId] = existing ?? BuildCell.createByMsg(record, this.m_nSkinID);
    }
    this.unlockLand();
    this.updateBuildLock();
    if (!isReload) return;
    for (const land of this.getLandList()) GameEventManager.event(E.BUILD_UPDATE, { landID: land.landID });
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  updateData(record: ManorRecord): void {
    const landID = record.manorId;
    if (!record.buildId) return this.removeBuild(landID);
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
    const { level } = land;
    const gained = num(record.addProsperity);
    land.update(record);
    const isLevelUp = land.level > level;
    if (isLevelUp) QF_SoundManager.playOtherSound(LEVEL_UP_SOUND);
    this.unlockLand();
    if (isLevelUp) this.showNextStep(land);
    this.updateBuildLock();
    if (isLevelUp) {
      this.popUplevelTip(land.id, land.level - 1, gained);
      GameEventManager.event(E.BUILD_UPLEVEL, { landID });
      if (land.id === BuildingId.TAX_OFFICE) ManageBasis.classes.TaxesLogic.sendGetInfo();
    }
    GameEventManager.event(E.BUILD_UPDATE, { landID });
    // `gained` is 0 if a building was demolished and rebuilt, because the player has received the prosperity for this
    // level before.
    if (boomShown && isLevelUp && gained) GameEventManager.event(E.BOOM_UPDATE, { landID });
  }

  /**
   * After an upgrade of the great hall, moves the view to the first plot that the new level opens. After a paid
   * speed-up, moves the view to the next building to upgrade.
   */
  private showNextStep(land: BuildCell): void {
    const { PanelManage } = ManageBasis;
    const free =
      !SysGameConfig.GUIDE_ONGOING &&
      (PanelManage.IsPanelShow(PanelManageIdx.BUILD_UPLEVEL_CD_WND) || !PanelManage.IsNoMainUIShow());
    if (land.id === BuildingId.GREAT_HALL) {
      const opened = Number((hallRow(land.level)?.unlock ?? '').split(',')[0]);
      if (free && opened && this.m_aryLandData[opened]) GameEventManager.event(E.BUILD_SEE_BUILD_LAND, opened);
      return;
    }
    if (this.clickDoCd && free) GameEventManager.event(E.BUILD_QUEUE_GOTO_BUILD);
    this.clickDoCd = false;
  }

  removeBuild(landID: number): void {
    const land = this.m_aryLandData[landID];
    if (!land) return;
    const empty = BuildCell.create(BuildingId.FREE_PLOT, landID, this.m_nSkinID);
    this.m_aryLandData[landID] = empty;
    GameEventManager.event(E.BUILD_REMOVE, { landID });
  }

  // Finding plots and buildings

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
      if (land.id === BuildingId.CLOSED_PLOT && hall >= land.nUnlockLevel) show(land.landID, BuildingId.FREE_PLOT);
    for (const row of hallRows()) {
      const ids = splitList(row.unlock).map(Number);
      const closed = row.lv > hall;
      for (const id of ids)
        if (!this.m_aryLandData[id])
          show(id, closed ? BuildingId.CLOSED_PLOT : BuildingId.FREE_PLOT, closed ? row.lv : 0);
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

  getBuildInfoByLandID(landID: number = BuildingId.GREAT_HALL): BuildCell | undefined {
    return this.m_aryLandData[landID];
  }

  /** The building with this id. If there are several, returns the one with the highest level. */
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
    return first(BuildingId.FREE_PLOT) ?? first(BuildingId.CLOSED_PLOT);
  }

  // Building queues. They are computed from the plots, so that they are correct in every scene.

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

  // Conditions for the next level of a building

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
      ({ ok, type }) => ok || type === ConditionKind.RESOURCE,
    );
  }

  static isLevelup(landID: number): boolean {
    return BuildData.isLevelupNotcontainRes(landID) && BuildData.getBuildUpLevelNeedItem(landID).every(({ ok }) => ok);
  }

  static isUnLock(landID: number, showsReason = false): boolean {
    const land = BuildData.instance.m_aryLandData[landID];
    if (!land) return false;
    if (showsReason && land.isLockBuild) {
      for (const condition of BuildData.getBuildUpLevelNeedItem(landID, true)) {
        if (condition.ok) continue;
        if (condition.type === ConditionKind.BUILDING)
          prompt(NEEDS_BUILDING_TEXT, condition.buildName, condition.need_value);
        else if (condition.type === ConditionKind.PLAYER_LEVEL) {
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

  // Allowed and existing numbers of resource buildings

  static getBuildCreateValue(buildId: number, isTopLevel = false): number {
    const rows = hallRows();
    const row = isTopLevel ? rows.at(-1) : hallRow(BuildData.instance.hallLevel);
    const column = LIMIT_COLUMNS[buildId];
    return column && row ? row[column] : 0;
  }

  static getBuildValue(buildId: number): number {
    return BuildData.instance.getBuildArrayByBuildID(buildId).length;
  }

  static changeKongDiID(landID: number): number {
    const land = BuildData.instance.m_aryLandData[landID];
    if (land?.id !== BuildingId.FREE_PLOT) return land?.id ?? 0;
    const season = isSeasonPlace(land.place) && !!ManageBasis.CrossServerLogic?.isCrossService();
    const candidates = [...(season ? buildingsFor(land.place, true) : []), ...buildingsFor(land.place, false)];
    return candidates.find((id) => BuildData.getBuildValue(id) < BuildData.getBuildCreateValue(id)) ?? land.id;
  }

  static turnToMInBuild(level = 1, suffix?: string | number, mode = 'res'): void {
    const { instance } = BuildData;
    const lowest = range(BuildingId.FARM, BuildingId.IRON_MINE)
      .map((id) => instance.getMinLevelBuildInfoByBuildID(id))
      .find((land) => land && land.level < level);
    const single =
      mode === 'all'
        ? range(BuildingId.GREAT_HALL, BuildingId.WAR_CAMP)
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
      instance.getBuildArrayByBuildID(BuildingId.FREE_PLOT)[0] ??
      instance.getBuildArrayByBuildID(BuildingId.CLOSED_PLOT)[0];
    if (land) GameEventManager.event(E.BUILD_OPEN, suffix === undefined ? land.landID : `${land.landID}_${suffix}`);
  }

  // Effects of a building level

  static readonly getEffectString = effectTexts;
  static readonly decodeBuildLevelTemplateParam = decodeLevel;

  /** Shows the gains of a new level as floating text. */
  popUplevelTip(buildId: number, before: number, prosperity = 0): void {
    const lines = effectGains(buildId, before + 1);
    if (prosperity > 0) lines.push(TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, prosperity));
    if (!lines.length) return;
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'fadeIn',
      x: stage.width / 2,
      y: stage.height - TIP_HEIGHT,
      mapParam: { aryItem: lines.map((des) => ({ des, moveType: 0 })) },
    });
  }

  // City skins. Messages identify a skin by the id of its item.

  static getSkinIndexFromItem(): RowOf<'Item'>[] {
    return TemplateReader.getTemplateArray(TemplateReader.ITEM).filter((row) => row.type === D.ITEM_TYPE_CITY_LOOK);
  }

  /** Whether the player owns the skin. Every player owns the first one. */
  static isActiveSkin(index: number): boolean {
    return !index || BuildData.actSkinArray.includes(BuildData.getSkinIndexFromItem()[index]?.id);
  }

  static transID(itemID: number): number {
    return (
      Math.max(
        BuildData.getSkinIndexFromItem().findIndex(({ id }) => id === itemID),
        0,
      ) + 1
    );
  }

  /** Changes the city skin. Each skin has its own positions for the plots. */
  wearSkin(itemID: number): void {
    this.m_nSkinID = BuildData.transID(itemID);
    for (const land of this.getLandList()) {
      land.m_nSkinID = this.m_nSkinID;
      land.updateBuildSkin();
    }
  }

  // Automatic building

  static getAutoCreateEndTime(): number {
    return BuildData.m_nAutoCreateEndTime;
  }

  static get isAutoCreating(): boolean {
    return BuildData.m_nAutoCreateEndTime > CharData.time;
  }

  static readonly sortBuildList = compareCandidates;

  /** Plots on which something can be built or upgraded. Plots without an obstacle (`Obstacle`) come first. */
  static getAutoCreateList(excluded = 0): (Candidate & { cell: BuildCell })[] {
    return BuildData.instance
      .getLandList()
      .filter(
        (land) =>
          land.id !== excluded &&
          (land.id === BuildingId.FREE_PLOT || (!land.upgradeEndTime && (land.temBuild?.subfun ?? '0') !== '0')),
      )
      .map((cell) => ({
        cell,
        obstacle: obstacleOf(BuildData.getBuildUpLevelNeedItem(cell.landID, cell.isLockBuild)),
        level: cell.level,
        build: cell.id,
        land: cell.landID,
      }))
      .sort(BuildData.sortBuildList);
  }

  /**
   * The next building for automatic construction. `state`: type of the condition that prevents its construction; 0 if
   * nothing prevents it; -1 if everything is built.
   */
  static getAutoCreateBuildState(): { state: number; landID: number } {
    const [best] = BuildData.getAutoCreateList(BuildingId.FREE_PLOT);
    return { state: best ? CONDITION_TYPES[best.obstacle] : ALL_BUILT, landID: best?.land ?? 0 };
  }

  static isHaveAutoCreateItem(): boolean {
    return BagLogic.getBuildAutoCreateItems().some((item) => BagData.inst.getItemNum(Number(item)) > 0);
  }

  isHaveAutoCreateResult(): boolean {
    return GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT) === '1';
  }

  /** Uses items for automatic building. With `shopID`, the player must first confirm the purchase of the item. */
  static onUseItemMB(use: ItemUse): void {
    const { itemID, itemNum, shopID } = use;
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemID);
    const mostSeconds = numberSetting(MOST_AUTOMATIC);
    const secondsLeft = BuildData.m_nAutoCreateEndTime - CharData.time;
    if (!shopID && (secondsLeft > mostSeconds || Number(item?.data) * itemNum > mostSeconds)) {
      prompt(NO_ROOM_TEXT);
    } else if (BuildData.instance.isAllMaxLevel()) {
      prompt(NOTHING_TO_BUILD_TEXT);
    } else if (shopID) {
      const [, currency, price] = String(TemplateReader.getTemplateById(TemplateReader.SHOP, shopID)?.cost).split(':');
      const paid = itemName(currency);
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
        popupID: MessageBoxID.BUY_BUILD_AUTO_CREATE_ITEM,
        price: Number(price),
        content: TemplateReader.getLanguageById2(ASK_TO_BUY_TEXT, `${price} ${paid}`, item?.name),
        okHandler: Callback.of(null, () => BagLogic.sendUseItem(use)),
      });
    } else {
      BagLogic.sendUseItem(use);
    }
  }
}

const hallRows = () => TemplateReader.getTemplateArray(TemplateReader.BUILD_NUM);
const hallRow = (level: number) => hallRows().find((row) => row.lv === level);

function pick(lands: BuildCell[], better: (a: BuildCell, b: BuildCell) => boolean): BuildCell | undefined {
  return lands.reduce<BuildCell | undefined>((best, land) => (!best || better(land, best) ? land : best), undefined);
}
