import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { showCell } from '../fieldmap/showCell';
import { CharData } from '../player/CharData';
import { type GodHero, GodHeroLogic, isFull, isOpened, openersOf, placeOf } from './GodHeroLogic';
import { ResConfig } from '../core/ResConfig';

// Rows that show a legendary hero or a daily box. Several pages use them.

export type LegendLine = UiOf<'ActivityOpen/legend_row'> | UiOf<'AcEvent/legend_card'>;

const ABOUT_TEXT = 110231;
const ABOUT_BOX_TEXT = 1106128;
const LEAST_BOX_LEVEL = 4;

export enum LegendState {
  UNKNOWN,
  THERE,
  BEATEN,
}

/** Whether the player can open a daily box. The values are the pages of the controller `c_get`. */
enum BoxState {
  OPEN,
  OPENED_BY_PLAYER,
  /** The box is empty, because other players have taken everything. */
  EMPTY,
}

const UNKNOWN = '???';

const getDistance = (target: GodHero): string =>
  placeOf(target.godHeroCoordinateStr) ? ComFunConfig.frameValueKM(GodHeroLogic.farFromHome(target) ?? 0) : UNKNOWN;

/** Makes the button of a row show the target on the field map, after the window with the row is closed. */
export function linkToMap(line: LegendLine, target: GodHero | undefined, closeWindow: () => void): void {
  const button = line.getChild('btn_jump');
  button.offAll(linkToMap);
  const place = target && placeOf(target.godHeroCoordinateStr);
  if (!place) return;
  button.onClick(linkToMap, () => {
    closeWindow();
    goToHMap(...place);
  });
}

function goToHMap(x: number, y: number): void {
  const arrived = Callback.of(null, () => showCell(x, y));
  ManageBasis.SceneManage.changeScene(SceneType.RMAP, false, arrived);
}

const legendText = (name: string, health: string, distance: string): string =>
  TemplateReader.getLanguageById2(ABOUT_TEXT, name, health, distance);

/** Pages of the controller `c_picture`. */
enum Picture {
  HERO,
  IRON_COFFER,
}

/** Shows the face of the hero whom an element (a target on the map) stands for. */
function showFace(line: LegendLine, element: number | string): void {
  const hero = leaderOf(element);
  line.setPage('c_picture', Picture.HERO);
  line.getChild('lod_head').url = hero ? ResConfig.getHeroHeadUrl(hero.id) : '';
}

/** Shows a legendary hero with his health and his distance from the player's start area. */
export function drawLegend(line: LegendLine, hero: GodHero, closeWindow: () => void): void {
  // Health in hundredths of a percent; 0 if the hero is defeated.
  const { godHeroState: health } = hero;
  line.setPage('c_state', health ? LegendState.THERE : LegendState.BEATEN);
  showFace(line, hero.elementId);
  line.getChild('title').text = legendText(hero.godHeroName, `${Math.floor(health) / 100}%`, getDistance(hero));
  line.getChild('text_time').text = '';
  linkToMap(line, hero, closeWindow);
}

/** Shows a hero who has not appeared yet. Only his name is known. */
export function drawExpected(line: LegendLine, element: string): void {
  const name = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element)?.name ?? '';
  line.setPage('c_state', LegendState.UNKNOWN);
  showFace(line, element);
  line.getChild('title').text = legendText(name, UNKNOWN, UNKNOWN);
  line.getChild('text_time').text = '';
  linkToMap(line, undefined, () => {});
}

/**
 * Shows a daily box: how many players have opened it, how many can, and its distance. The server sends boxes in the form
 * of legendary heroes.
 */
export function drawBox(line: LegendLine, box: GodHero, closeWindow: () => void): void {
  const { godHeroName: name, godHeroTime: timeInMs, receivePlayerUids: openers } = box;
  const appearsAt = Math.ceil(Number(timeInMs) / 1000);
  const isThere = CharData.time >= appearsAt && TimeUtil.isSameDay(appearsAt, CharData.time);
  const openedShare = `(${openers.length}/${openersOf(box)})`;
  line.setPage('c_state', isThere ? LegendState.THERE : LegendState.UNKNOWN);
  line.setPage('c_get', boxStateOf(box));
  // The level of a box says how precious it is: 4 for iron, 5 for silver, 6 for the coffer of kings.
  const level = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, box.elementId)?.lv ?? LEAST_BOX_LEVEL;
  line.setPage('c_picture', Picture.IRON_COFFER + level - LEAST_BOX_LEVEL);
  line.getChild('title').text = TemplateReader.getLanguageById2(ABOUT_BOX_TEXT, name, openedShare, getDistance(box));
  line.getChild('text_time').text = '';
  linkToMap(line, box, closeWindow);
}

function boxStateOf(box: GodHero): BoxState {
  if (isOpened(box)) return BoxState.OPENED_BY_PLAYER;
  return isFull(box) ? BoxState.EMPTY : BoxState.OPEN;
}

/** The hero whose picture the field map shows for an element. */
export function leaderOf(element: number | string | undefined) {
  const leader = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element ?? 0)?.leader;
  return leader ? TemplateReader.getTemplateById(TemplateReader.HERO, leader) : undefined;
}
