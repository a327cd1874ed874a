import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { Text } from '../core/texts';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { AddAmbushAreaInfo, DeleteAmbushAreaInfo, LeginChangeCalculationAmbushArea } from './ambushAreas';
import { getMapResDataToXY, JudgePosIsArea } from './elements';
import { cellKey } from './grid';
import { AREA, MONSTER, RESOURCE, ResTypeJudgment } from './ManResClass';
import { MarchingClass, type MarchRecord, MarchStatus } from './MarchingClass';
import {
  getMarchingData,
  getMarchingDataByUid,
  getMarchingMoveData,
  getMarchingStationedData,
  getMyOwnMarchingData,
} from './marchIndex';
import { MarchKind } from './rules';
import { field, shownVariant } from './shownMap';

export const RMAP_ONE_OPERATING = 'RMAP_ONE_OPERATING';
const SEEN = 'OK';
const HOW_TO_MARCH = Text.MARCHING_HELP;
const MARCHING_TEXT = 800254;
const IS_BACK_TEXT = 800264;
const BROUGHT_HOME_TEXT = 800265;
const GOES_TO_AMBUSH = 2;

/** Takes what the server says about marches. A full list ends all that it lacks. */
export function setMarchingData(records: readonly MarchRecord[], variant = 0, refresh = true, full = false): void {
  if (full) {
    const named = new Set(records.map(({ heroUidStr }) => heroUidStr));
    for (const march of [...getMarchingData(variant).values()]) if (!named.has(march.heroUIdsStr)) drop(march, variant);
  }
  for (const record of records) {
    const known = getMarchingDataByUid(record.heroUidStr, variant);
    if (record.marchingStatus === MarchStatus.GONE) {
      if (known) end(known, record, variant);
    } else {
      update(known ?? new MarchingClass(), record, variant, refresh);
    }
  }
  RMapIsAtd(variant);
}

function update(march: MarchingClass, record: MarchRecord, variant: number, refresh: boolean): void {
  getMarchingData(variant).set(record.heroUidStr, march);
  leaveCell(march, variant);
  march.init(record, refresh, variant);
  if (march.getMarchIsStationed()) enterCell(march, variant);
  if (!LeginChangeCalculationAmbushArea()) {
    if (march.isHiddenState() && !march.isUnseen()) AddAmbushAreaInfo(march);
    else DeleteAmbushAreaInfo(march);
  }
  if (march.IsMy()) list(getMyOwnMarchingData(variant), march, true);
  list(getMarchingMoveData(variant), march, march.getMarchIsOperational() || march.holyGrailId > 0);
  if (!refresh) return;
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
  if (!march.IsMy()) return;
  GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
  explainMarching(march);
}

function list(marches: MarchingClass[], march: MarchingClass, isIn: boolean): void {
  const place = marches.indexOf(march);
  if (isIn && place < 0) marches.push(march);
  else if (!isIn && place >= 0) marches.splice(place, 1);
}

function enterCell(march: MarchingClass, variant: number): void {
  const { x, y } = march.aimsData.point;
  // Whoever lies in ambush is only known to his own side.
  if (march.status === MarchStatus.AMBUSHES && !march.IsSameLegionOrMy()) return;
  getMarchingStationedData(variant).set(cellKey(x, y), march);
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

/** The cell may have a new holder already. */
function leaveCell(march: MarchingClass, variant: number): void {
  if (!march.getMarchIsStationed()) return;
  const { x, y } = march.aimsData.point;
  const stationed = getMarchingStationedData(variant);
  if (stationed.get(cellKey(x, y)) === march) stationed.delete(cellKey(x, y));
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

function drop(march: MarchingClass, variant: number): void {
  leaveCell(march, variant);
  DeleteAmbushAreaInfo(march);
  list(getMyOwnMarchingData(variant), march, false);
  list(getMarchingMoveData(variant), march, false);
  getMarchingData(variant).delete(march.heroUIdsStr);
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
}

function end(march: MarchingClass, record: MarchRecord, variant: number): void {
  if (march.marchingType === MarchKind.BOSS) GameEventManager.event(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, [record]);
  if (march.IsMy() && ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) announce(march, record);
  const isMine = march.IsMy();
  drop(march, variant);
  if (march.onceHolyGrailId) GameEventManager.event(GameEventType.HMAP_GRAIL_MARCHING_UPDATE);
  if (isMine) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
}

function announce(march: MarchingClass, { resourceIdStr }: MarchRecord): void {
  const group = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
  if (!group) return;
  const goods = resourceIdStr.split(',').filter(Number).map(itemName).join(', ');
  if (goods) prompt(BROUGHT_HOME_TEXT, goods, group.strName);
  else prompt(IS_BACK_TEXT, group.strName);
}

/** Once, when the player's first team sets out. */
function explainMarching(march: MarchingClass): void {
  const { x, y } = march.aimsData.point;
  if (
    !field.map ||
    !march.getMarchIsOperational() ||
    getMapResDataToXY(x, y)?.type === AREA ||
    field.map.MarchingFollowTeam?.HeroUIdsStr === march.heroUIdsStr ||
    SysGameConfig.GUIDE_ONGOING ||
    ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO) ||
    GameLocalStorage.getItem(RMAP_ONE_OPERATING)
  )
    return;
  openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
    LgID: HOW_TO_MARCH,
    titleLgID: MARCHING_TEXT,
  });
  GameLocalStorage.setItem(RMAP_ONE_OPERATING, SEEN);
}

export function setMarchingKillNum({
  factionKingAreaIndex,
  killMarchNum,
}: Messages['ProtoQinHuangTreasure.TreasureKillMarchNumResp']): void {
  for (const { killMarchNumStr, killMarchNum: count } of killMarchNum) {
    const marches = killMarchNumStr.split(';').flatMap((key) => getMarchingDataByUid(key, factionKingAreaIndex) ?? []);
    for (const march of marches) {
      march.killMarchNum = count;
      if (factionKingAreaIndex === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
    }
    if (marches.some((march) => march.IsMy())) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
  }
}

/** Marks the player's marches that somebody else is about to attack. */
export function RMapIsAtd(variant = shownVariant()): void {
  const own = getMyOwnMarchingData(variant);
  if (!own.length) return;
  for (const march of own) march.isBeAtk = false;
  const targets = new Map(
    own
      .filter(({ status, protectiveTime, aimsData: { point } }) => {
        const stands = status === MarchStatus.COLLECTS || status === MarchStatus.STATIONED;
        return stands && protectiveTime < CharData.time && JudgePosIsArea(point.x, point.y, variant)?.pvp !== 0;
      })
      .map((march) => [cellKey(march.aimsData.point.x, march.aimsData.point.y), march]),
  );
  for (const march of getMarchingData(variant).values()) {
    if (march.followHeroUidStr) {
      const followed = getMarchingDataByUid(march.followHeroUidStr, variant);
      if (followed?.IsMy() && followed !== march) followed.isBeAtk = true;
    }
    if (march.status !== MarchStatus.MOVES || march.IsSameLegionOrMy()) continue;
    const target = targets.get(cellKey(march.aimsData.point.x, march.aimsData.point.y));
    if (target) target.isBeAtk = true;
  }
}

const ON_ITS_WAY = { [RESOURCE]: 800064, [MONSTER]: 800067, [AREA]: 800105 } as const;
const PURSUES_TEXT = 802031;
const ESCORTS_TEXT = 1128022;

/** What a march does, in the player's words. */
export function getMarchingStatusText(march: MarchingClass, variant = -1): string {
  const map = variant < 0 ? march.MapType : variant;
  const text = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);
  if (march.marchingType === MarchKind.ESCORT) return text(ESCORTS_TEXT);
  const { x, y } = march.aimsData.point;
  const other = march.followHeroUidStr
    ? getMarchingDataByUid(march.followHeroUidStr, map)
    : getMarchingStationedData(map).get(cellKey(x, y));
  if (other && other !== march) return text(PURSUES_TEXT);
  switch (march.status) {
    case MarchStatus.MOVES: {
      const kind = ResTypeJudgment(march.aimsData.type);
      if (kind === RESOURCE || kind === MONSTER || kind === AREA) return text(ON_ITS_WAY[kind]);
      return text(Math.floor(march.purposeOperation / 10) % 10 === GOES_TO_AMBUSH ? 800127 : 800126);
    }
    case MarchStatus.COLLECTS:
      return text(800065);
    case MarchStatus.RETURNS:
    case MarchStatus.RETREATS:
      return text(march.HpPer > 0 ? 800105 : 800106);
    case MarchStatus.STATIONED:
      return text(800102);
    case MarchStatus.AMBUSHES:
      return text(800103);
    default:
      return '';
  }
}

const WORDS: Partial<Record<MarchStatus, string>> = {
  [MarchStatus.COLLECTS]: 'gather',
  [MarchStatus.STATIONED]: 'stay',
  [MarchStatus.AMBUSHES]: 'lurking',
};

/** Pictures of whose a march is and what it does. */
export function getRMapMarchingURL(march: MarchingClass): { camp: string; status: string } {
  const [colour, target] = march.IsMy()
    ? ['yellow', 'target_yellow']
    : march.IsSameLegion()
      ? ['blue', 'target_bule']
      : ['red', 'target_red'];
  const word = march.HpPer > 0 ? (WORDS[march.status] ?? '') : 'defeat';
  return { camp: `ui://Resource/${target}`, status: `ui://Resource/march_${word}_${colour}` };
}

export function forgetMarches(variant: number): void {
  for (const store of [getMarchingData(variant), getMarchingStationedData(variant)]) store.clear();
  getMyOwnMarchingData(variant).length = getMarchingMoveData(variant).length = 0;
}
