import { TemplateReader } from '../../core/TemplateReader';
import type { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';

/** The panel with the text hides the speaker below the chest. */
const SPEAKER_SCALE = 1.75;
/** Size of the hero who listens, compared with the speaker. */
const LISTENER_FACTOR = 0.9;
/** Darkens the hero who listens. */
const SILENT_TINT = 0x999999;

/** Sides of the heroes: pages of the controller `side`. */
export enum Side {
  LEFT,
  RIGHT,
  /** No hero is shown. */
  NOBODY,
}

type HeroSide = Side.LEFT | Side.RIGHT;

/**
 * The two heroes of a conversation, one at each side. The hero who spoke before stays on the screen as the listener,
 * smaller and darker.
 */
export class TalkFigures {
  private readonly holders = [this.view.getChild('lod_spine_pos1'), this.view.getChild('lod_spine_pos2')];
  /** Hero on the left and on the right side. */
  private readonly figures: ({ hero: number; skeleton: Skeleton | null } | null)[] = [null, null];

  constructor(private readonly view: UiOf<'Guide/GuideDialog'>) {}

  /** Shows a hero as the speaker. His figure may still be loading: call the function again when it has loaded. */
  showSpeaker(side: Side, hero: number): void {
    if (side >= Side.NOBODY) {
      this.clear();
      return;
    }
    const speakerSide: HeroSide = side === Side.LEFT ? Side.LEFT : Side.RIGHT;
    const listenerSide = speakerSide === Side.LEFT ? Side.RIGHT : Side.LEFT;
    const isLoaded = this.enter(speakerSide, hero);
    if (!isLoaded) return;
    this.holders[speakerSide].node.tint = 0xffffff;
    this.turnFigure(speakerSide, SPEAKER_SCALE);
    this.holders[listenerSide].node.tint = SILENT_TINT;
    this.turnFigure(listenerSide, SPEAKER_SCALE * LISTENER_FACTOR);
  }

  clear(): void {
    this.removeFigure(Side.LEFT);
    this.removeFigure(Side.RIGHT);
  }

  /**
   * Lets a hero enter the screen from his side, unless he is there already. Returns false while his figure is loading.
   */
  private enter(side: HeroSide, hero: number): boolean {
    const shown = this.figures[side];
    const isThere = shown?.hero === hero && !!shown.skeleton;
    if (isThere) return true;

    this.removeFigure(side);
    const skeleton = hero ? SkeletonTemplet.inst.createSkeleton(hero) : null;
    this.figures[side] = { hero, skeleton };
    if (!skeleton) return false;
    this.holders[side].node.addChild(skeleton);
    skeleton.play(0, true);
    this.view.getTransition(side === Side.RIGHT ? 'fromRight' : 'fromLeft').play();
    return true;
  }

  /** Mirrors the hero's figure if its picture (`faceTo`) does not look towards the other side. */
  private turnFigure(side: HeroSide, size: number): void {
    const faceTo = TemplateReader.getTemplateById(TemplateReader.HERO, this.figures[side]?.hero ?? 0)?.faceTo ?? 0;
    this.holders[side].setScale(side === faceTo ? size : -size, size);
  }

  private removeFigure(side: HeroSide): void {
    this.figures[side]?.skeleton?.destroy();
    this.figures[side] = null;
  }
}
