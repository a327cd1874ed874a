import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { type Defeat, showHeroPortrait } from '../../core/heroPortrait';
import { jobName } from '../../core/jobs';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { EnemyRow } from './breakingRules';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';

const LYING_ALPHA = 0.5;
/** Milliseconds in which a beaten guard falls. */
export const FALL_MS = 800;
const RISE_AFTER_MS = FALL_MS + 300;
const ENEMIES = ['com_hero1', 'com_hero2', 'com_hero3', 'com_hero4', 'com_hero5'] as const;
/** Width in pixels that the guards share in the middle of the window. */
const GUARDS_WIDTH = 1334;
const FIGURE_WIDTH = 220;

/** Figures of the guards who protect a commander, in the mode "breaking the ranks". */
export class RankGuards {
  private guards: readonly EnemyRow[] = [];
  /** The last guard is falling, and all guards will stand up afterwards. Until then, updates must not redraw them. */
  private areAboutToStandUp = false;

  constructor(
    private readonly view: UiOf<'FuBen/ChapterArmyNew'>,
    onClick: (guard: EnemyRow | undefined) => void,
  ) {
    ENEMIES.forEach((name, i) => view.getChild(name).onClick(this, () => onClick(this.guards[i])));
  }

  /** Called when the window opens and closes. */
  reset(): void {
    timer.clearAll(this);
    this.areAboutToStandUp = false;
  }

  /**
   * Draws the guards. Beaten ones lie on the ground until the last one has fallen. Then all stand up again to protect
   * their commander (`isCommanderNext`). `justBeaten` is the id of the guard who falls now.
   */
  playAni(guards: readonly EnemyRow[], isCommanderNext: boolean, justBeaten = 0): void {
    this.guards = guards;
    // `playAllRevive` will show how the guards stand up.
    if (this.areAboutToStandUp) return;
    const isLastFalling = isCommanderNext && justBeaten > 0;
    const haveAllStoodUp = isCommanderNext && !isLastFalling;
    ENEMIES.forEach((name, i) => {
      const guard = guards[i];
      this.view.getChild(name).visible = !!guard;
      if (!guard) return;
      const isBeaten = InstanceBZLLLogic.data.aryPass.includes(guard.id);
      this.drawGuard(i, { isLying: isBeaten && !haveAllStoodUp, isFalling: guard.id === justBeaten });
      // Marks the guards who protect their commander.
      this.view.getChild(name).getChild('mov_fight').visible = haveAllStoodUp;
    });

    if (isLastFalling) {
      this.areAboutToStandUp = true;
      timer.once(RISE_AFTER_MS, this, this.playAllRevive);
    }
  }

  /** Draws a guard with his hero's job and his power. `isLying`: he is beaten. `isFalling`: he was beaten just now. */
  private drawGuard(index: number, { isLying, isFalling }: { isLying: boolean; isFalling: boolean }): void {
    const { spine: heroId, power_show: power } = this.guards[index];
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    const figure = this.view.getChild(ENEMIES[index]);
    // The guards stand side by side, evenly around the middle of the window.
    const count = this.guards.length;
    const stepsFromMiddle = index - (count - 1) / 2;
    figure.x = (this.view.width - FIGURE_WIDTH) / 2 + (GUARDS_WIDTH / count) * stepsFromMiddle;

    figure.getChild('text_name').text = hero?.name ?? '';
    figure.getChild('text_power').text = ComFunConfig.frameValue2(power);
    figure.getChild('text_job').text = TemplateReader.getLanguageById(jobName(hero?.job ?? 0));
    figure.getChild('lod_job').url = ResConfig.getJobIconById(heroId);
    figure.setPage('c_state', isLying);
    figure.getChild('lod_hero').alpha = isLying && !isFalling ? LYING_ALPHA : 1;
    if (isFalling) this.dropGuard(index);
    else this.showBody(index, isLying ? 'lies' : undefined);
  }

  private showBody(index: number, defeat?: Defeat): void {
    const body = this.view.getChild(ENEMIES[index]).getChild('lod_hero');
    showHeroPortrait(body, null, this.guards[index].spine, { defeat });
  }

  /** The guards fall together with their commander. */
  dropAll(): void {
    this.guards.forEach((_, i) => this.dropGuard(i));
  }

  private dropGuard(index: number): void {
    this.showBody(index, 'falls');
    this.view.getChild(ENEMIES[index]).getTransition('ani_fall').play();
  }

  /** All guards stand up again after the last one has fallen. */
  private playAllRevive(): void {
    this.areAboutToStandUp = false;
    const { BattleEffectPlay } = ManageBasis.classes;
    this.guards.forEach((_, i) => {
      const figure = this.view.getChild(ENEMIES[i]);
      this.showBody(i);
      figure.setPage('c_state', false);
      figure.getChild('mov_fight').visible = true;
      figure.getTransition('ani_rise').play();
      const { x, y, width, height } = figure.getChild('lod_hero');
      const layers = [figure.node, figure.node];
      BattleEffectPlay.playHomeEffect(BattleConfig.EFF_REVIVE, layers, x + width / 2, y + height, 0);
    });
  }
}
