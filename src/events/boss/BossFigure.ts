import { ShakeCamera } from '../../battle/view/ShakeCamera';
import { ResConfig } from '../../core/ResConfig';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';

// The picture of the world boss during the fight. Before the fight he is a dark shape, and then he steps into the
// light. While heroes strike him, he attacks, and sometimes flinches. When he is killed, he falls and fades out.
//
// `show` decides what players see of him (`BossLook`). It does nothing while he is dying, so that his death is shown to
// its end.

const BOSS_SCALE = 1.5;
const FADE_IN_MS = 600;
/** Brightness of the boss before the fight, when he is only a dark shape. */
const SHAPE_BRIGHTNESS = 0.13;
/** Colour of the boss for a moment after a blow. */
const FLINCH_TINT = 0xffd9cc;
const FLINCH_TINT_MS = 140;
/** When many heroes strike, the boss does not flinch at each blow. */
const SECONDS_BETWEEN_FLINCHES = 1.6;
/** Milliseconds for which the dead boss lies on the ground before he fades out. */
const LIE_ON_GROUND_MS = 800;
const FADE_OUT_MS = 800;

/** What players see of the boss. */
export enum BossLook {
  HIDDEN,
  /** Before the fight: a dark shape. */
  SHAPE,
  ALIVE,
}

/** The boss in the picture of the fight. `BossBattle` moves the heroes around him. */
export class BossFigure {
  /** Whether a hero is striking the boss at this moment. */
  isStruck = false;
  private readonly skeleton = new Skeleton();
  private hero = 0;
  /** Whether the boss is dying: set by `die`, cleared by `hide`. */
  private isFalling = false;
  /** The look that `show` has shown last. The boss keeps it while he dies. */
  private look = BossLook.HIDDEN;
  /** Server time of the last blow at which the boss has flinched. */
  private lastFlinch = 0;

  constructor(private readonly view: UiOf<'AcEvent/BOSS.com_battle'>) {
    this.skeleton.scale.set(-BOSS_SCALE, BOSS_SCALE);
    this.skeleton.visible = false;
    view.node.addChild(this.skeleton);
    this.skeleton.events.on('stopped', this, this.playNextMovement);
  }

  get isThere(): boolean {
    return this.look === BossLook.ALIVE;
  }

  get position(): { x: number; y: number } {
    return this.skeleton.position;
  }

  moveTo({ x, y }: { x: number; y: number }): void {
    this.skeleton.position.set(x, y);
  }

  setHero(heroId: number): void {
    if (heroId === this.hero) return;
    this.hero = heroId;
    this.skeleton.load(ResConfig.getHeroSpineAni(heroId));
  }

  /**
   * Fades the boss in, or hides him at once. A boss who was a dark shape steps into the light. While he is dying, his
   * death is shown to its end.
   */
  show(look: BossLook): void {
    if (look === this.look || this.isFalling) return;
    const wasShape = this.look === BossLook.SHAPE;
    this.look = look;
    this.skeleton.visible = look !== BossLook.HIDDEN;
    Tween.clearAll(this.skeleton);
    Tween.clearAll(this);
    if (look === BossLook.HIDDEN) return;

    this.playNextMovement();
    if (wasShape) {
      this.skeleton.alpha = 1;
      Tween.to(this, { brightness: 1 }, FADE_IN_MS);
    } else {
      this.brightness = look === BossLook.SHAPE ? SHAPE_BRIGHTNESS : 1;
      this.skeleton.alpha = 0;
      Tween.to(this.skeleton, { alpha: 1 }, FADE_IN_MS);
    }
  }

  /** Brightness of the boss, from 0 (black) to 1. */
  private get brightness(): number {
    return (this.skeleton.tint & 0xff) / 0xff;
  }

  private set brightness(share: number) {
    this.skeleton.tint = Math.round(share * 0xff) * 0x010101;
  }

  /** Called when a movement of the boss has ended. Starts the next one. */
  private playNextMovement(): void {
    if (!this.isFalling) this.skeleton.play(this.isStruck ? 'attack' : 'stand');
  }

  /** The boss recoils from a blow and flushes for a moment. `playNextMovement` continues what he was doing. */
  flinch(): void {
    const { time } = CharData;
    if (this.isFalling || time < this.lastFlinch + SECONDS_BETWEEN_FLINCHES) return;
    this.lastFlinch = time;
    this.skeleton.play('hit', false);
    this.skeleton.tint = FLINCH_TINT;
    Tween.to(this, { brightness: 1 }, 0, undefined, undefined, FLINCH_TINT_MS);
  }

  /** Shows how the boss dies: he falls, lies on the ground for a moment, and fades out. */
  die(): void {
    if (this.isFalling || !this.isThere) return;
    this.isFalling = true;
    const isRepeated = false;
    this.skeleton.play('dead', isRepeated);
    const removeBoss = Callback.of(null, () => {
      this.hide();
      ShakeCamera.ins.init(this.view);
    });
    Tween.to(this.skeleton, { alpha: 0 }, FADE_OUT_MS, undefined, removeBoss, LIE_ON_GROUND_MS);
  }

  /** Removes the boss at once when the window closes. */
  clear(): void {
    Tween.clearAll(this.skeleton);
    Tween.clearAll(this);
    this.hide();
  }

  private hide(): void {
    this.isFalling = this.skeleton.visible = false;
    this.look = BossLook.HIDDEN;
  }
}
