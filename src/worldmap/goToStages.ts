import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { WorldMapData } from './WorldMapData';

/** Closes the window and shows the stages of a city on the world map. A message says if the player's level is too low for the city. */
export function goToStages(cityId: number, window: QF_Dialog): void {
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  if (!city) return;
  // The player's level counts only for the first stage of a city.
  const isBegun = !!WorldMapData.WCityDataS.get(cityId)?.commStar.length;
  const isLevelTooLow = !isBegun && CharData.lv < city.openlv;
  if (isLevelTooLow) {
    prompt(Text.LEVEL_UNLOCKS_CITY, city.openlv, city.name);
    return;
  }
  window.closeInterface();
  const { SceneManage } = ManageBasis;
  if (SceneManage.CurrSceneID === SceneType.WMAP) showStages(cityId);
  else
    SceneManage.changeScene(
      SceneType.WMAP,
      false,
      Callback.of(null, () => showStages(cityId)),
    );
}

/** Opens the window with the campaign stages of a city. When the player closes it, this overview opens again. */
function showStages(cityId: number): void {
  openPanel(
    PanelManageIdx.MAP_CITYHEROUI,
    { CityID: cityId },
    Callback.of(null, (panel: { hideHandlerId: number } | null, hasOpened: boolean) => {
      if (!panel || !hasOpened) return;
      guideDone();
      // Id of the panel that opens when this one closes.
      panel.hideHandlerId = PanelManageIdx.MAP_CITY_STEP_REWARDS;
    }),
  );
}
