import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { Text } from '../core/texts';
import { DynastyLogic } from '../court/DynastyLogic';
import { Callback } from '../engine/Callback';
import { showCell } from '../fieldmap/showCell';
import { CharData } from '../player/CharData';

const TREASURE_MAP = 0;
const FIRST_KING_WAR = 1;
const FOUR_SERVERS = 3;

/**
 * Opens a cell of a map. `target` is "map:x,y", for example "0:120,88". Map 0 is the treasure map, maps 1 and 2 belong
 * to the king war, map 3 to the war of four servers.
 */
export function followMapLink(target: string): void {
  const [map, at = ''] = target.split(':');
  const cell = at.split(',').map(Number);
  const kind = Number(map);
  if (kind === TREASURE_MAP) {
    if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RMAP))
      changeToScene(SceneType.RMAP, () => showNamedCell(cell));
  } else if (kind <= FOUR_SERVERS) openWarMap(kind, cell);
}

/** Opens the map of a war if the player's war is fought there now. */
function openWarMap(map: number, cell: number[]): void {
  if (!isFighting(map)) {
    prompt(Text.NO_TARGET);
    return;
  }
  changeToScene(SceneType.HEGEMONY, () => {
    const { HegemonyScene } = ManageBasis.classes;
    HegemonyScene.inst.setMapType(map);
    // The view must stay at the cell, and not jump to the start area of the player's side.
    if (cell.length === 2) HegemonyScene.inst.isAreaUp = false;
    showNamedCell(cell);
  });
}

/** Whether the player's war is fought on this map now. */
function isFighting(map: number): boolean {
  // `variant` returns this map only while the war of four servers is running.
  if (map === FOUR_SERVERS) return ManageBasis.classes.HegemonyScene.variant() === FOUR_SERVERS;
  return isKingWarRunning() && mapOfKingWar() === map;
}

/** During a season (a contest between several servers), the king war is fought between servers. */
const isSeason = (): boolean => !!ManageBasis.CrossServerLogic?.isCrossService();

function isKingWarRunning(): boolean {
  const warType = isSeason() ? ActivityDefineType.CROSSSERVICE : ActivityDefineType.DYNASTY;
  const activity = ActivityLogic.inst.getDataByDefineType(warType);
  if (!activity || !ActivityLogic.inst.isStart(activity.activityId)) return false;
  const { inst: kingWar } = DynastyLogic;
  const now = CharData.getCurServerTime();
  return now >= kingWar.getStarTime() && now <= kingWar.getEndTime();
}

/** The map on which the player's group fights. A season has no groups: all players fight on the first map. */
const mapOfKingWar = (): number =>
  isSeason() ? FIRST_KING_WAR : FIRST_KING_WAR + DynastyLogic.inst.m_data.getGroupIdx();

/** Leaves the mailbox for another scene. */
function changeToScene(scene: SceneType, ready: () => void): void {
  for (const panel of [PanelManageIdx.MAIL_WND, PanelManageIdx.MAIL_DES_WND]) ManageBasis.PanelManage.hidePanel(panel);
  ManageBasis.SceneManage.changeScene(scene, false, Callback.of(null, ready));
}

function showNamedCell(cell: number[]): void {
  if (cell.length === 2 && !cell.some(Number.isNaN)) showCell(cell[0], cell[1]);
}
