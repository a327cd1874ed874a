import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import { openImprovement } from './openImprovement';

// Leaving a battle: `closeBattle` chooses the scene to which the player gets, and `failJump` the panel that opens there.

/** The weak point that the player has chosen to improve after a defeat, such as the level of his heroes ("herolv"). */
export interface FailEntry {
  key: string;
}

/** After the campaign battle with this id, the offer for the player's first purchase opens. */
const FIRST_RECHARGE_STAGE = 401;
const MS_UNTIL_GUIDE_CONTINUES = 100;

/**
 * Leaves the battle for the scene from which the player came. After a city war, or if he has chosen a weak point
 * (`fail`) that he improves elsewhere, he gets to that place instead.
 */
export function closeBattle(battle: BattleData, fail: FailEntry | null = null): void {
  const { SceneManage } = ManageBasis;
  const openNextPanel = Callback.of(null, failJump, [battle, fail]);
  const needsExperience = fail?.key === 'lvlimit';
  const needsBuildings = fail?.key === 'buildingboom';
  if (isCityWarOver(battle)) goToCityOfWar(openNextPanel);
  else if (needsExperience) goToCityWithExperience(battle, openNextPanel);
  else if (needsBuildings) SceneManage.changeScene(SceneType.HOME, false, openNextPanel);
  // Battles for a city office are shown in a window, so there is no scene to leave.
  else if (isForCityOffice(battle)) openNextPanel.run();
  else SceneManage.ComeBackScene(openNextPanel);
}

/**
 * Called when the player has left the battle. Opens the panel for the weak point that he has chosen after a defeat
 * (`fail`), or the offer for his first purchase after a certain campaign battle.
 */
export function failJump(battle: BattleData, fail: FailEntry | null): void {
  // If a step of the tutorial was to fight this battle, the next one follows.
  timer.once(MS_UNTIL_GUIDE_CONTINUES, null, guideDone);
  if (!fail) {
    offerFirstPurchase(battle);
    return;
  }
  GameEventManager.event(GameEventType.BATTLE_LOSE_CHOICE);
  openImprovement(fail.key, battle);
}

/**
 * Whether this is a fight of the player in the campaign. Watched battles also get the campaign's type when they end, so
 * the type alone does not say it.
 */
export const isCampaignFight = ({ type, playType }: BattleData): boolean =>
  type === BattleType.COMBAT_TYPE_ZX && playType === PlayType.FIGHT;

/** Opens the event for the player's first purchase after a certain stage of the campaign, until he has its rewards. */
function offerFirstPurchase(battle: BattleData): void {
  const stage = battle.instId % 100000;
  const isOfferStage = isCampaignFight(battle) && stage === FIRST_RECHARGE_STAGE;
  const isOfferOpen = () => ManageBasis.classes.ActivityLogic.isPayFirst() === 1;
  if (isOfferStage && isOfferOpen()) openPanel(PanelManageIdx.ACTIVITY_PAY_FIRST);
}

/** Battles for a city office (a player's official post in a city). */
const isForCityOffice = ({ type }: BattleData): boolean => type === BattleType.COMBAT_TYPE_OFFICER;

/** Whether a city war has ended with this battle. */
function isCityWarOver({ type }: BattleData): boolean {
  if (type === BattleType.COMBAT_TYPE_GCZ) return true;
  // The player only watched this battle of a city war, which may continue.
  const isWatched = type === BattleType.COMBAT_TYPE_SCZ;
  return isWatched && !!ManageBasis.classes.CityWarLogic.cityWarData?.end;
}

/** Shows the city of the war on the map and opens its menu. */
function goToCityOfWar(openNextPanel: Callback): void {
  const war = ManageBasis.classes.CityWarLogic.cityWarData;
  ManageBasis.SceneManage.changeScene(SceneType.WMAP, false, openNextPanel);
  const opensMenu = true;
  if (war) ManageBasis.WorldMap.MapMoveToCity(war.cityId, opensMenu);
}

/** Shows the last city that the player has reached in the campaign, because he gets experience there. */
function goToCityWithExperience(battle: BattleData, openNextPanel: Callback): void {
  ManageBasis.SceneManage.changeScene(SceneType.WMAP, false, openNextPanel);
  const city = ManageBasis.classes.WorldMapData.getMaxCityId();
  const [opensMenu, isAnimated] = [false, true];
  // The window with the challenge for a city office is still open and would cover the map.
  const closesWindows = isForCityOffice(battle);
  ManageBasis.WorldMap.MapMoveToCity(city, opensMenu, isAnimated, closesWindows);
}
