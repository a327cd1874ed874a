import { BattleConfig } from '../../battle/sim/BattleConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { ResourcesManager } from '../../ui/framework/ResourcesManager';
import { type Point } from '../grid';
import { directionOf } from '../marches/Figure';
import { type MarchRecord } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { BOSS_KEY } from '../rules';
import { TREASURE_VARIANT } from '../shownMap';

const BOSS_SIZE = 2.6;
const FADE_MS = 2000;
/** Milliseconds for which the dead boss lies on the ground before he fades. */
const LIES_DEAD_MS = 2000;

/**
 * Effects on the treasure map when the boss, whom all players fight together, appears, departs or dies. The boss is a march
 * with the key `BOSS_KEY`. When he is gone, this march no longer exists, so his last picture is drawn here.
 */
export class BossEffects {
  constructor(private readonly layer: UiComponent) {
    GameEventManager.on(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, this, this.RMapBossDeadOrDisappear);
    GameEventManager.on(GameEventType.RMAP_BOSS_APPEARS_ANI, this, this.RMapBossAppearsAni);
  }

  RMapBossAppearsAni(): void {
    const march = ResouMapData.getMarchingDataByUid(BOSS_KEY, TREASURE_VARIANT);
    if (march) this.playBossEffect(['ani_transmit_come', 'ani_transmit_come1'], march.CurrPos);
  }

  /** Plays the death of the boss, or his departure if he was not defeated. */
  RMapBossDeadOrDisappear({ bloodVolumeData }: MarchRecord): void {
    const boss = ResouMapData.getMarchingDataByUid(BOSS_KEY, TREASURE_VARIANT);
    // `IsShow`: whether the boss is in view.
    if (!boss?.IsShow) return;
    // The third value of each entry is a health. There are no entries if the boss departs.
    const entries = boss.StrToArray(bloodVolumeData);
    const hasHealth = entries.some(([, , health]) => Number(health) > 0);
    const isDead = entries.length > 0 && !hasHealth;

    const figure = new GameAniBase();
    // A death is played only once.
    const behavior = isDead ? BattleConfig.UNIT_BEHAVIOR_DEAD : BattleConfig.UNIT_BEHAVIOR_STAND;
    figure.setData(boss.heroViewId, directionOf(boss.CurrRotation), behavior);
    figure.scale.set(BOSS_SIZE);
    figure.position.set(boss.CurrPos.x, boss.CurrPos.y);
    this.layer.node.addChild(figure);
    const fadeDelay = isDead ? LIES_DEAD_MS : 0;
    Tween.to(figure, { alpha: 0.2 }, FADE_MS, undefined, Callback.of(figure, figure.destroy), fadeDelay);
    if (!isDead) this.playBossEffect(['ani_transmit_out', 'ani_transmit_out1'], boss.CurrPos);
  }

  /** Plays each animation once around the boss. */
  private playBossEffect(names: readonly string[], { x, y }: Point): void {
    const play = () => {
      const isMapClosed = this.layer.isDisposed;
      if (isMapClosed) return;
      for (const name of names) {
        const clip = UiPackage.create('UIAni', name) as UiMovieClip | null;
        if (!clip) continue;
        clip.setPivot(0.5, 0.7, true);
        clip.setScale(2, 2);
        clip.setXY(x, y);
        this.layer.addChild(clip);
        clip.playOnce(Callback.of(clip, clip.dispose));
      }
    };
    // The boss appears rarely, so the UI package with his effects is loaded only when it is needed.
    ResourcesManager.inst.AddPackage(['UIAni'], Callback.of(null, play));
  }

  dispose(): void {
    GameEventManager.offAllCaller(this);
  }
}
