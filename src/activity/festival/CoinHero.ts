import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { Trail } from '../../ui/widgets/TeamAni';
import { CoinGame, type Side } from './coinGame';

/** Scale of the hero, who is drawn larger than on a battlefield. */
const HERO_SCALE = 1.6;
/**
 * Pixels between the lower edge of the background and the hero's position. The position is his middle, and his feet are
 * drawn below it.
 */
const FEET_HEIGHT = 18;
const DIRECTIONS: Record<Side, number> = {
  [-1]: BattleConfig.DIR_LEFT,
  0: BattleConfig.DIR_BOTTOM,
  1: BattleConfig.DIR_RIGHT,
};

/** The player's hero in the coin game. */
export class CoinHero {
  private readonly figure = new GameAniBase();
  /** Effect above the hero while a stone has stunned him. */
  private dizzy: Trail | null = null;

  constructor(private readonly ground: UiObject) {
    this.figure.scale.set(HERO_SCALE);
    ground.node.addChild(this.figure);
  }

  /** Half of the hero's width, and his height, before he is scaled. */
  private get heroSize(): number[] {
    const size = TemplateReader.getTemplateById(TemplateReader.HERO, CharData.getHeadId)?.size ?? '0,0';
    return size.split(',').map(Number);
  }

  /** Size of the drawn hero. */
  get size(): { width: number; height: number } {
    const [halfWidth, height] = this.heroSize;
    return { width: 2 * halfWidth * HERO_SCALE, height: height * HERO_SCALE };
  }

  load(): void {
    this.figure.setData(CharData.getHeadId, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
  }

  placeAt(x: number): void {
    this.figure.position.set(x, this.ground.height - FEET_HEIGHT);
  }

  /** Draws the hero where the game has moved him. */
  drawHero({ heroX, m_moveType: side, m_bYun: isStunned }: CoinGame): void {
    const isRunning = side && !isStunned;
    this.placeAt(heroX);
    this.figure.dir = DIRECTIONS[isRunning ? side : 0];
    this.figure.behavior = isRunning ? BattleConfig.UNIT_BEHAVIOR_RUN : BattleConfig.UNIT_BEHAVIOR_STAND;
    this.showDizzy(isStunned);
  }

  /** Shows or removes the effect above a hero who is stunned by a stone. */
  private showDizzy(isDizzy: boolean): void {
    const isShown = !!this.dizzy;
    if (isDizzy === isShown) return;
    this.dizzy?.recover();
    this.dizzy = null;
    if (!isDizzy) return;

    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    const { figure } = this;
    const [, height] = this.heroSize;
    // Shown even with reduced effects, because it explains why the hero does not run.
    const canBeReduced = false;
    // The effect stays until the hero can run again.
    const endsByItself = false;
    const parents = [figure, figure];
    const effect = playEffect(BattleConfig.EFF_DIZZY, parents, 0, 0, height, endsByItself, 0, null, canBeReduced);
    this.dizzy = effect as Trail | null;
  }

  /** Lets the hero stand still at the end of the game, because he may have been running or stunned. */
  stop(): void {
    this.showDizzy(false);
    Object.assign(this.figure, { dir: DIRECTIONS[0], behavior: BattleConfig.UNIT_BEHAVIOR_STAND });
  }

  remove(): void {
    this.figure.clean();
    this.showDizzy(false);
  }
}
