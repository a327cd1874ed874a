import { GameDataConfig as D } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { HomeFlight } from './HomeFlight';

const CLIPS: Record<number, string> = {
  [D.RESOURCE_ID_SILVER]: 'ani_gold',
  [D.RESOURCE_ID_FOOD]: 'ani_food',
  [D.RESOURCE_ID_MU]: 'ani_wood',
  [D.RESOURCE_ID_SHI]: 'ani_stone',
  [D.RESOURCE_ID_TIE]: 'ani_iron',
  [D.RESOURCE_ID_MI_YIN]: 'ani_msilver',
  [D.RESOURCE_ID_SI_JIN]: 'ani_mgold',
};

export const harvestClip = (resource: number): string => `ui://Home/${CLIPS[resource]}`;

/** Animation of a harvested resource that flies to the resource bar at the top of the screen. */
export class PoolHarvestController extends HomeFlight {
  /** Called when the resource has jumped out of the building as the picture `from`: lets it fly to its counter. */
  setData(key: string, resource: number, from: UiObject): void {
    this.data = key;
    const clip = UiPackage.createByUrl(harvestClip(resource));
    if (!clip) return;
    clip.name = 'name_ani';
    const { MainInterface } = ManageBasis.classes;
    const animateCounter = () => MainInterface.getRes(resource)?.getTransition('t0').play();
    this.fly(clip, from, MainInterface.getResPos(resource), animateCounter);
  }
}
