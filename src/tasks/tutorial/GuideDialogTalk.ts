import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { TemplateReader } from '../../core/TemplateReader';
import { Ease } from '../../engine/Ease';
import { grayFilter } from '../../engine/Filters';
import type { Skeleton } from '../../engine/Skeleton';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import type { GuideDialogTalkData } from './GuideDialogTalkData';
import { middleOf } from './targets';

const NAME_PLACEHOLDER = '{name}';
const SPEAKER_SCALE = 1.35;
const LISTENER_FACTOR = 0.9;
const FRAME_MARGIN = 30;
const FRAME_ANIMATION_MS = 500;
/** Milliseconds after a text appears in which taps are ignored: they were meant for the previous content. */
const IGNORED_TAPS_MS = 300;

type Side = 0 | 1;

/** Window in which a hero speaks. A tap anywhere continues the tutorial. */
export class GuideDialogTalk extends QF_Window<'Guide/GuideDialog'> {
  private record!: GuideDialogTalkData;
  private readonly holders = [this.view.getChild('lod_spine_pos1'), this.view.getChild('lod_spine_pos2')];
  /** Hero on the left and on the right side. */
  private readonly figures: ({ hero: number; skeleton: Skeleton | null } | null)[] = [null, null];
  /** Time at which the current text was first drawn. */
  private shownSince = Infinity;

  constructor() {
    super('Guide/GuideDialog', { mode: 'full' });
    this.view.opaque = true;
    this.view.onClick(this, this.onTap);
  }

  /** False for talks in battles, which use this window too. */
  get isOfTutorial(): boolean {
    return this.record.isGuideTalk;
  }

  override onDisplay(record: GuideDialogTalkData): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    this.record = record;
    this.shownSince = Infinity;
    timer.frameOnce(1, this, this.markShown);
    this.setMaskAlpha(record.maskAlpha < 1 ? record.maskAlpha : record.maskAlpha / 100);
    const { view } = this;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, record.heroid);
    const playerName = CharData.charName;
    const line = record.talk.replaceAll(NAME_PLACEHOLDER, playerName);
    view.setPage('c_personality', record.type);
    view.opaque = record.type !== 1;
    if (record.type === 1) {
      // A tip explains the panel below it. The tap that continues also presses that panel.
      this.currRemoveMask();
      stage.on('click', this, this.onTap);
      const tip = view.getChild('com_tips');
      view.setPage('c_position', record.side);
      tip.getChild('text_talk').text = line;
      tip.getChild('com_hero').getChild('lod').url = hero ? ResConfig.getHeroHalfUrl(hero.id) : '';
    } else {
      view.setPage('side', record.side);
      view.getChild('text_talk').text = line;
      view.getChild('text_HeroName').text = record.name === NAME_PLACEHOLDER ? playerName : (hero?.name ?? '');
      this.showSpeaker();
      GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showSpeaker);
    }
    this.frame();
    if (record.audio > 0) {
      QF_SoundManager.stopAllSound();
      QF_SoundManager.playSound(SoundType.GUIDE, record.audio);
    }
    return true;
  }

  /** Shows the speaker on his side and dims the hero on the other side. */
  private showSpeaker(): void {
    const { side, heroid } = this.record;
    if (side > 1) {
      this.removeFigure(0);
      this.removeFigure(1);
      return;
    }
    const at = side as Side;
    const other = (1 - at) as Side;
    if (this.figures[at]?.hero !== heroid || !this.figures[at]?.skeleton) {
      this.removeFigure(at);
      const skeleton = heroid ? SkeletonTemplet.inst.createSkeleton(heroid) : null;
      this.figures[at] = { hero: heroid, skeleton };
      if (!skeleton) return;
      this.holders[at].node.addChild(skeleton);
      skeleton.play(0, true);
      this.view.getTransition(at ? 'fromRight' : 'fromLeft').play();
    }
    this.holders[at].filters = null;
    this.turnFigure(at, SPEAKER_SCALE);
    this.holders[other].filters = [grayFilter()];
    this.turnFigure(other, SPEAKER_SCALE * LISTENER_FACTOR);
  }

  /** Mirrors the hero's figure if its picture (`faceTo`) does not look towards the other side. */
  private turnFigure(side: Side, size: number): void {
    const faceTo = TemplateReader.getTemplateById(TemplateReader.HERO, this.figures[side]?.hero ?? 0)?.faceTo ?? 0;
    this.holders[side].setScale(side === faceTo ? size : -size, size);
  }

  private removeFigure(side: Side): void {
    this.figures[side]?.skeleton?.destroy();
    this.figures[side] = null;
  }

  /** Shrinks the frame from the whole screen to the object that the text is about. */
  private frame(): void {
    const { view, record } = this;
    const shrinkFrame = view.getChild('img_frame');
    view.setPage('show_mask', record.com ? 1 : 0);
    Tween.clearAll(shrinkFrame);
    shrinkFrame.setXY(0, 0);
    shrinkFrame.setSize(view.width, view.height);
    if (!record.com) return;
    const middle = middleOf(record.com);
    const at = view.stageToLocal(middle.x, middle.y);
    const size = record.com.stageScale / view.scaleX;
    const width = record.com.width * size + FRAME_MARGIN;
    const height = record.com.height * size + FRAME_MARGIN;
    Tween.to(
      shrinkFrame,
      { x: at.x - width / 2, y: at.y - height / 2, width, height },
      FRAME_ANIMATION_MS,
      Ease.quadOut,
    );
  }

  private markShown(): void {
    this.shownSince = timer.now;
  }

  private onTap(): void {
    if (timer.now - this.shownSince < IGNORED_TAPS_MS) return;
    stage.off('click', this, this.onTap);
    const { record } = this;
    Tween.clearAll(this.view.getChild('img_frame'));
    const next = [record.successCallback, record.nextCallback, record.cb_BattleCtrl];
    record.successCallback = record.nextCallback = null;
    for (const callback of next) callback?.run();
    if (record.isNeedClosk) this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    this.removeFigure(0);
    this.removeFigure(1);
    this.view.setPage('show_mask', 0);
  }
}
