import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { playAndRemove } from './playAndRemove';
import { PoolBoomController } from './PoolBoomController';
import { harvestClip, PoolHarvestController } from './PoolHarvestController';

/**
 * Harvest animations by minimum seconds of production. After a longer production, more pictures of the resource jump
 * out of the building.
 */
const BURSTS = [
  [43200, 't_12h'],
  [14400, 't_4h'],
  [3600, 't_1h'],
  [0, 't_5min'],
] as const;

const burstOf = (seconds: number): (typeof BURSTS)[number][1] => BURSTS.find(([from]) => seconds >= from)![1];

interface Burst {
  /** Beginning of the names of the pictures that take part. */
  pictures: 'lod_getres' | 'lod_star';
  animation: (typeof BURSTS)[number][1] | 't_fly';
  prepare?: (picture: UiObject) => void;
  flyOn: (picture: UiObject) => void;
}

/**
 * Animations over a building of the city. After a harvest or a gain of prosperity, pictures jump out of the building
 * and fly to the main interface. `view` contains the signs above the building.
 */
export class BuildingBursts {
  private m_comHarvestAni: UiComponent<'Home/com_harvest'> | null = null;
  private m_comBoomAni: UiComponent<'Home/com_harvest'> | null = null;

  constructor(private readonly view: UiOf<'Home/Build'>) {}

  /** Shows a harvest. Its pictures fly to the bar of the resource. */
  playHarvest(resource: number, secondsProduced: number): void {
    this.m_comHarvestAni ??= this.makeBurst('name_harvest');
    this.playBurst(this.m_comHarvestAni, {
      pictures: 'lod_getres',
      animation: burstOf(secondsProduced),
      prepare: (picture) => ((picture as UiLoader).url = harvestClip(resource)),
      flyOn: (picture) => new PoolHarvestController().setData(`PoolHarvestController_${resource}`, resource, picture),
    });
  }

  /** Shows new points of prosperity: stars fly to the button of prosperity. */
  playProsperity(landID: number): void {
    this.m_comBoomAni ??= this.makeBurst('name_levelup');
    this.playBurst(this.m_comBoomAni, {
      pictures: 'lod_star',
      animation: 't_fly',
      flyOn: (picture) => new PoolBoomController().setData(`PoolBoomController_${landID}`, picture),
    });
  }

  private makeBurst(name: string): UiComponent<'Home/com_harvest'> {
    const burst = UiPackage.createComponent('Home/com_harvest')!;
    burst.name = name;
    burst.touchable = false;
    burst.setXY(this.view.width / 2, this.view.height);
    return this.view.addChild(burst);
  }

  /**
   * Plays the animation in which the pictures jump out of the building. At its end, calls `flyOn` for each visible
   * picture, which then flies on from its last position.
   */
  private playBurst(burst: UiComponent<'Home/com_harvest'>, { pictures, animation, prepare, flyOn }: Burst): void {
    const parts = burst.children.filter(({ name }) => name.includes(pictures));
    for (const part of parts) {
      part.alpha = 0;
      prepare?.(part);
    }
    const end = () => {
      for (const part of parts) {
        if (part.alpha > 0) flyOn(part);
        part.alpha = 0;
      }
    };
    burst.getTransition(animation).play(Callback.of(this, end));
  }

  /** Plays an animation over the building, for example of a new level. `name`: name of the animation on the stage. */
  playOnce(animation: string, name: string): void {
    const clip = UiPackage.create('UIAni', animation) as UiMovieClip | null;
    if (!clip) return;
    clip.name = name;
    clip.touchable = false;
    clip.setPivot(0.5, 0.5, true);
    clip.setXY(this.view.width / 2, this.view.height);
    playAndRemove(clip);
    this.view.addChild(clip);
  }

  remove(): void {
    this.m_comHarvestAni?.dispose();
    this.m_comBoomAni?.dispose();
    this.m_comHarvestAni = this.m_comBoomAni = null;
  }
}
