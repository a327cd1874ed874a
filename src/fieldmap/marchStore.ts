/*
 * Keeps the marches of each map variant in step with the server's records and tells the map and
 * the panels what has changed. Besides the index by key, a march can be in the list of the
 * player's marches, in the list of moving marches and on a cell, and updating or removing it must
 * keep all of these in agreement. A march has to leave its cell before it takes over a new record,
 * because the cell is found from its current target. Once all records are applied, the attack
 * warnings are computed afresh. The texts and pictures for a march are derived from its state on
 * request.
 */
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
const HELP_SHOWN = 'OK';
const MARCHING_HELP_TEXT = Text.MARCHING_HELP;
const HELP_TITLE_TEXT = 800254;
const IS_BACK_TEXT = 800264;
const BROUGHT_HOME_TEXT = 800265;
// Second last digit of `purposeOperation` when a march is going to lie in ambush.
const AMBUSH_PURPOSE = 2;

/**
 * Updates marches from records of the server. With `full`, the records contain all marches, so marches without a record
 * have ended and are removed.
 */
export function setMarchingData(records: readonly MarchRecord[], variant = 0, refresh = true, full = false): void {
  // With `full`, an empty list removes all marches of the variant. Marches removed this way get no
  // message about their return; only a record with the status `GONE` leads to `endMarch`.
  if (full) {
    const listedKeys = new Set(records.map(({ heroUidStr }) => heroUidStr));
    for (const march of [...getMarchingData(variant).values()])
      if (!listedKeys.has(march.heroUIdsStr)) removeMarch(march, variant);
  }
  for (const record of records) {
    const existing = getMarchingDataByUid(record.heroUidStr, variant);
    // A record of an ended march that is not known here is skipped, so a repeated one does no
    // harm.
    if (record.marchingStatus === MarchStatus.GONE) {
      if (existing) endMarch(existing, record, variant);
    } else {
      // A known march keeps its object. The lists and the cells compare marches by identity, so a
      // new object for the same key would leave the old one behind in them.
      updateMarch(existing ?? new MarchingClass(), record, variant, refresh);
    }
  }
  // Runs after the last record, because a warning depends on two marches, and the second may come
  // later in the same list.
  RMapIsAtd(variant);
}

function updateMarch(march: MarchingClass, record: MarchRecord, variant: number, refresh: boolean): void {
  getMarchingData(variant).set(record.heroUidStr, march);
  // Must come before `init`, which overwrites status and target. If a march stationed on 3,4 sets
  // off for 8,9, its old cell could no longer be found afterwards and would stay occupied.
  leaveCell(march, variant);
  march.init(record, refresh, variant);
  if (march.getMarchIsStationed()) enterCell(march, variant);
  if (!LeginChangeCalculationAmbushArea()) {
    if (march.isHiddenState() && !march.isUnseen()) AddAmbushAreaInfo(march);
    else DeleteAmbushAreaInfo(march);
  }
  // The player's marches are only added here. They leave the list in `removeMarch` or
  // `clearMarches`.
  if (march.IsMy()) setListed(getMyOwnMarchingData(variant), march, true);
  setListed(getMarchingMoveData(variant), march, march.getMarchIsOperational() || march.holyGrailId > 0);
  // Without `refresh`, the stores are up to date but the map and the list of marches are not told.
  // The events for cells from `leaveCell` and `enterCell` have been sent all the same.
  if (!refresh) return;
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
  if (!march.IsMy()) return;
  GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
  explainMarching(march);
}

/** Adds a march to a list if `isIn` is true, otherwise removes it. */
function setListed(marches: MarchingClass[], march: MarchingClass, isIn: boolean): void {
  // Calling this again with the same state changes nothing, so a march that is updated many times
  // is listed once.
  const place = marches.indexOf(march);
  if (isIn && place < 0) marches.push(march);
  else if (!isIn && place >= 0) marches.splice(place, 1);
}

function enterCell(march: MarchingClass, variant: number): void {
  const { x, y } = march.aimsData.point;
  // Only the march's own side may know about its ambush: for other players, the cell stays empty.
  if (march.status === MarchStatus.AMBUSHES && !march.IsSameLegionOrMy()) return;
  // A cell holds one march: a later arrival replaces the earlier one.
  getMarchingStationedData(variant).set(cellKey(x, y), march);
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

/** Removes a march from its cell, unless another march is there by now. */
function leaveCell(march: MarchingClass, variant: number): void {
  if (!march.getMarchIsStationed()) return;
  const { x, y } = march.aimsData.point;
  const stationed = getMarchingStationedData(variant);
  // Records can arrive in either order. If B is placed on 3,4 before the record that moves A away
  // from there, the cell already belongs to B and must not be emptied for A.
  if (stationed.get(cellKey(x, y)) === march) stationed.delete(cellKey(x, y));
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

/**
 * Takes a march out of all stores. It neither announces a return nor sends `RMAP_MARCHING_UPDATA`;
 * `endMarch` does that around this call.
 */
function removeMarch(march: MarchingClass, variant: number): void {
  leaveCell(march, variant);
  DeleteAmbushAreaInfo(march);
  setListed(getMyOwnMarchingData(variant), march, false);
  setListed(getMarchingMoveData(variant), march, false);
  getMarchingData(variant).delete(march.heroUIdsStr);
  // Comes after the deletion, so the map no longer finds a march under this key.
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
}

function endMarch(march: MarchingClass, record: MarchRecord, variant: number): void {
  // Sent before the removal, so listeners can still find the boss in the stores.
  if (march.marchingType === MarchKind.BOSS) GameEventManager.event(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, [record]);
  if (march.IsMy() && ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) announceReturn(march, record);
  const isMine = march.IsMy();
  removeMarch(march, variant);
  if (march.onceHolyGrailId) GameEventManager.event(GameEventType.HMAP_GRAIL_MARCHING_UPDATE);
  // Sent after the removal, so listeners read a list without the ended march.
  if (isMine) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
}

function announceReturn(march: MarchingClass, { resourceIdStr }: MarchRecord): void {
  const group = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
  if (!group) return;
  // `filter(Number)` drops empty entries and zeros: "12,0,15" names items 12 and 15. If nothing is
  // left, the message only says that the group is back.
  const goods = resourceIdStr.split(',').filter(Number).map(itemName).join(', ');
  if (goods) prompt(BROUGHT_HOME_TEXT, goods, group.strName);
  else prompt(IS_BACK_TEXT, group.strName);
}

/** Shows the help about marching once, when the player's first team departs. */
function explainMarching(march: MarchingClass): void {
  const { x, y } = march.aimsData.point;
  // While one of these conditions holds the help back, it is not marked as shown, so a later
  // update of a march tries again.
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
    LgID: MARCHING_HELP_TEXT,
    titleLgID: HELP_TITLE_TEXT,
  });
  // Kept in local storage, so the help stays away in later sessions too. The check above accepts
  // any value that is not empty.
  GameLocalStorage.setItem(RMAP_ONE_OPERATING, HELP_SHOWN);
}

export function setMarchingKillNum({
  factionKingAreaIndex,
  killMarchNum,
}: Messages['ProtoQinHuangTreasure.TreasureKillMarchNumResp']): void {
  for (const { killMarchNumStr, killMarchNum: count } of killMarchNum) {
    // One count applies to several marches, whose keys are joined by ";". Unknown keys drop out:
    // "a;b" with only b known gives a list with b alone.
    const marches = killMarchNumStr.split(';').flatMap((key) => getMarchingDataByUid(key, factionKingAreaIndex) ?? []);
    for (const march of marches) {
      march.killMarchNum = count;
      if (factionKingAreaIndex === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
    }
    // One event per entry is enough, however many of its marches are the player's.
    if (marches.some((march) => march.IsMy())) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
  }
}

/** Sets `isBeAtk` of the player's marches that another march is about to attack. */
export function RMapIsAtd(variant = shownVariant()): void {
  const ownMarches = getMyOwnMarchingData(variant);
  if (!ownMarches.length) return;
  // The warnings are rebuilt from nothing, so one disappears as soon as its attacker turns away or
  // is gone.
  for (const march of ownMarches) march.isBeAtk = false;
  const targets = new Map(
    ownMarches
      .filter(({ status, protectiveTime, aimsData: { point } }) => {
        const isStationary = status === MarchStatus.COLLECTS || status === MarchStatus.STATIONED;
        // A march can be a target once its protection has run out, unless its area has `pvp` 0.
        // Outside of areas the value is undefined, which differs from 0, so the march counts as a
        // target.
        return isStationary && protectiveTime < CharData.time && JudgePosIsArea(point.x, point.y, variant)?.pvp !== 0;
      })
      .map((march) => [cellKey(march.aimsData.point.x, march.aimsData.point.y), march]),
  );
  for (const march of getMarchingData(variant).values()) {
    // A pursuer names its target by key, so this warning does not depend on the target's cell or
    // status.
    if (march.followHeroUidStr) {
      const followed = getMarchingDataByUid(march.followHeroUidStr, variant);
      if (followed?.IsMy() && followed !== march) followed.isBeAtk = true;
    }
    if (march.status !== MarchStatus.MOVES || march.IsSameLegionOrMy()) continue;
    // A march of another side that moves towards 30,60 warns the player's march that is collecting
    // or stationed on 30,60.
    const target = targets.get(cellKey(march.aimsData.point.x, march.aimsData.point.y));
    if (target) target.isBeAtk = true;
  }
}

const MOVING_TEXTS = { [RESOURCE]: 800064, [MONSTER]: 800067, [AREA]: 800105 } as const;
const PURSUES_TEXT = 802031;
const ESCORTS_TEXT = 1128022;

/** Status of a march as a text for the player. */
export function getMarchingStatusText(march: MarchingClass, variant = -1): string {
  // The default is -1 because 0 is itself a variant. A negative value stands for the map the march
  // belongs to.
  const map = variant < 0 ? march.MapType : variant;
  const text = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);
  if (march.marchingType === MarchKind.ESCORT) return text(ESCORTS_TEXT);
  const { x, y } = march.aimsData.point;
  const target = march.followHeroUidStr
    ? getMarchingDataByUid(march.followHeroUidStr, map)
    : getMarchingStationedData(map).get(cellKey(x, y));
  // A stationed march finds itself on its own cell. Without the comparison it would be described
  // as pursuing someone.
  if (target && target !== march) return text(PURSUES_TEXT);
  switch (march.status) {
    case MarchStatus.MOVES: {
      const kind = ResTypeJudgment(march.aimsData.type);
      if (kind === RESOURCE || kind === MONSTER || kind === AREA) return text(MOVING_TEXTS[kind]);
      // With 120, the division gives 12 and the remainder 2, an ambush; with 103 the digit is 0,
      // an ordinary march.
      return text(Math.floor(march.purposeOperation / 10) % 10 === AMBUSH_PURPOSE ? 800127 : 800126);
    }
    case MarchStatus.COLLECTS:
      return text(800065);
    case MarchStatus.RETURNS:
    case MarchStatus.RETREATS:
      // A team with strength left shares its text with a march to a start area; a beaten one has
      // its own.
      return text(march.HpPer > 0 ? 800105 : 800106);
    case MarchStatus.STATIONED:
      return text(800102);
    case MarchStatus.AMBUSHES:
      return text(800103);
    default:
      return '';
  }
}

const STATUS_PICTURES: Partial<Record<MarchStatus, string>> = {
  [MarchStatus.COLLECTS]: 'gather',
  [MarchStatus.STATIONED]: 'stay',
  [MarchStatus.AMBUSHES]: 'lurking',
};

/** Urls of the pictures for the side and the status of a march. */
export function getRMapMarchingURL(march: MarchingClass): { camp: string; status: string } {
  // `IsMy` is asked first, so the player's marches stay yellow even where `IsSameLegion` is true
  // as well.
  const [colour, target] = march.IsMy()
    ? ['yellow', 'target_yellow']
    : march.IsSameLegion()
      ? ['blue', 'target_bule']
      : ['red', 'target_red'];
  // Defeat outranks the status: a beaten march of the player gets `march_defeat_yellow` even if it
  // was collecting. An enemy that collects with strength left gets `march_gather_red`.
  const word = march.HpPer > 0 ? (STATUS_PICTURES[march.status] ?? '') : 'defeat';
  return { camp: `ui://Resource/${target}`, status: `ui://Resource/march_${word}_${colour}` };
}

/**
 * Empties the stores of one variant in place, so references to them stay valid. It sends no events
 * and does not redraw the map.
 */
export function clearMarches(variant: number): void {
  for (const store of [getMarchingData(variant), getMarchingStationedData(variant)]) store.clear();
  getMyOwnMarchingData(variant).length = getMarchingMoveData(variant).length = 0;
}
