import { BattleConfig } from '../../battle/sim/BattleConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Callback } from '../../engine/Callback';
import type { Transition } from '../../engine/ui/Transition';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { type CityWalkers, PATH_SPEED } from './CityWalkers';

const GUIDE_HERO = '1018';

/**
 * The hero who runs through the city in the tutorial. The soldiers in the streets are hidden from his start
 * (`createGuideSoliderAni`) until the tutorial removes him (`destroyGuideSoliderAni`).
 */
export class TutorialHero {
  /** Whether the hero is in the city, so that the soldiers are hidden. */
  private m_isGuideSoliderAni = false;
  /** Trail of shadows behind the hero, until he has arrived. */
  private m_guideEffect: { recover(): void; destroy(): void } | null = null;

  constructor(
    private readonly walkers: CityWalkers,
    private readonly lookAtPoint: (x: number, y: number) => void,
  ) {}

  /**
   * Lets the hero run along the path in `layer`, and moves the view to where he will arrive. Without the path, the
   * tutorial continues at once.
   */
  createGuideSoliderAni(layer: UiComponent | null): void {
    const guide = layer?.findChild('lod_guide_solider1') as UiObject | null;
    const path = layer?.findTransition('t_guide');
    if (!guide || !path) {
      GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
      return;
    }
    path.timeScale = numberSetting(PATH_SPEED);
    const hero = this.walkers.add(guide, GUIDE_HERO, ResConfig.ANI_HERO, { runs: true });
    path.play(Callback.of(this, this.onEndGuideSoliderAni));
    const { x, y } = endOfPath(guide, path);
    this.lookAtPoint(x, y);
    this.m_guideEffect = this.playShadow(hero);
    this.m_isGuideSoliderAni = true;
    this.updateGuideSoliderAni();
  }

  /** Shows or hides the soldiers. Also called when new soldiers have been added to the city. */
  updateGuideSoliderAni(): void {
    this.walkers.showSoldiers(!this.m_isGuideSoliderAni);
  }

  /** Adds a trail of shadows to the hero, until it is removed. */
  private playShadow({ node }: UiObject) {
    const [x, y, height] = [0, 0, 0];
    const removesItself = false;
    const { BattleEffectPlay } = ManageBasis.classes;
    return BattleEffectPlay.playHomeEffect(BattleConfig.EFF_RUSH_SHADOW, [node, node], x, y, height, removesItself);
  }

  /** Called when the hero has arrived. He stays there until the tutorial removes him. */
  private onEndGuideSoliderAni(): void {
    const { heroPlace } = this.walkers;
    if (heroPlace) this.lookAtPoint(heroPlace.x, heroPlace.y);
    this.m_guideEffect?.recover();
    this.m_guideEffect = null;
    GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
  }

  /** Removes the hero and shows the soldiers again. */
  destroyGuideSoliderAni(): void {
    this.m_isGuideSoliderAni = false;
    this.dropTrail();
    this.walkers.removeHero();
    this.updateGuideSoliderAni();
  }

  /** Called when the city is displayed again: soldiers that are added later are visible. */
  reset(): void {
    this.m_isGuideSoliderAni = false;
  }

  dropTrail(): void {
    this.m_guideEffect?.destroy();
    this.m_guideEffect = null;
  }
}

/** The place to which the transition `path` moves `guide`. Its first movement contains the distance from the start. */
function endOfPath(guide: UiObject, path: Transition): { x: number; y: number } {
  const [movement] = path.keyData;
  const [distanceX, distanceY] = (movement?.end as number[] | undefined) ?? [0, 0];
  return { x: guide.x + distanceX, y: guide.y + distanceY };
}
