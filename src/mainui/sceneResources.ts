import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';

// The resources that the upper edge of the screen shows in each scene.

const CITY_RESOURCES_SETTING = 105021;
const MAP_RESOURCES_SETTING = 105022;

const seasonResources = () => [GameDataConfig.RESOURCE_ID_MI_YIN, GameDataConfig.RESOURCE_ID_SI_JIN];

/** All resources that a scene shows, from left to right. */
export function resourcesOf(scene: SceneType | 0, isSeason: boolean): number[] {
  if (scene === SceneType.RMAP) return resourcesOfFieldMap(isSeason);
  if (scene !== SceneType.HOME && scene !== SceneType.WMAP) return [];
  const setting = scene === SceneType.HOME ? CITY_RESOURCES_SETTING : MAP_RESOURCES_SETTING;
  const resources = TemplateReader.getGameConfig(setting).split(',').map(Number);
  const paysInColourGold = CharData.isColorGoldSwitch(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT);
  // The version that an app store reviews always has colour gold.
  if (GameConfig.iosVerify || paysInColourGold) resources.unshift(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
  if (isSeason) resources.push(...seasonResources());
  return resources;
}

function resourcesOfFieldMap(isSeason: boolean): number[] {
  const resources = [GameDataConfig.RESOURCE_ID_GOLD, GameDataConfig.RESOURCE_ID_TI_LI];
  return isSeason ? [...resources, ...seasonResources()] : [...resources, GameDataConfig.RESOURCE_ID_ARRAY_FLAG];
}
