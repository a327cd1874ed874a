import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';

/** Shows a city on the world map, from any scene. Open windows close. */
export function showCity(cityId: number): void {
  const { SceneManage, WorldMap } = ManageBasis;
  const moveToCity = ({ closesWindows }: { closesWindows: boolean }) => {
    const opensMenu = true;
    const isAnimated = true;
    WorldMap.MapMoveToCity(cityId, opensMenu, isAnimated, closesWindows);
  };
  const isOnMap = SceneManage.CurrSceneID === SceneType.WMAP;
  if (isOnMap) {
    moveToCity({ closesWindows: true });
    return;
  }
  // The change of the scene closes all windows itself.
  const moveAfterChange = Callback.of(null, () => moveToCity({ closesWindows: false }));
  const isForced = false;
  SceneManage.changeScene(SceneType.WMAP, isForced, moveAfterChange);
}

/** Whether the player can already go to the city. If not, a message shows what is missing. */
export function canGoToCity(cityId: number): boolean {
  const { CharData, classes } = ManageBasis;
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  if (!city) return false;
  const isCleared = classes.WorldMapData.getCityIsClearance(cityId);
  if (!isCleared && CharData.lv < city.openlv) {
    prompt(Text.REACH_LEVEL_FOR, city.openlv, city.name);
    return false;
  }
  const isInReach = classes.WorldMapData.JudgeCityJump(cityId);
  if (!isInReach) {
    prompt(Text.OUT_OF_REACH);
    return false;
  }
  return true;
}

export function goToCity(cityId: number): void {
  if (canGoToCity(cityId)) showCity(cityId);
}
