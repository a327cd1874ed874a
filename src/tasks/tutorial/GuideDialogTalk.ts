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

const NAME = '{name}';
const FIGURE = 1.35;
const LISTENING = 0.9;
const FRAME_ROOM = 30;
const FRAME_TIME = 500;
/** A tap that comes so soon was meant for what stood there before, in milliseconds. */
const NOT_READ_YET = 300;

type Side = 0 | 1;

/** A hero speaks; a tap anywhere goes on. */
export class GuideDialogTalk extends QF_Window<'Guide/GuideDialog'> {
  private record!: GuideDialogTalkData;
  private readonly holders = [this.view.getChild('lod_spine_pos1'), this.view.getChild('lod_spine_pos2')];
  /** Who stands on either side. */
  private readonly figures: ({ hero: number; skeleton: Skeleton | null } | null)[] = [null, null];
  /** When the first picture of this line was drawn. */
  private seenSince = Infinity;

  constructor() {
    super('Guide/GuideDialog', { mode: 'full' });
    this.view.opaque = true;
    this.view.onClick(this, this.onTap);
  }

  /** In battles heroes speak as well. */
  get isOfTutorial(): boolean {
    return this.record.isGuideTalk;
  }

  override onDisplay(record: GuideDialogTalkData): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    this.record = record;
    this.seenSince = Infinity;
    timer.frameOnce(1, this, this.seen);
    this.setMaskAlpha(record.maskAlpha < 1 ? record.maskAlpha : record.maskAlpha / 100);
    const { view } = this;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, record.heroid);
    const own = CharData.charName;
    const line = record.talk.replaceAll(NAME, own);
    view.setPage('c_personality', record.type);
    view.opaque = record.type !== 1;
    if (record.type === 1) {
      // It speaks of what lies below: the tap that goes on does there what it means.
      this.currRemoveMask();
      stage.on('click', this, this.onTap);
      const tip = view.getChild('com_tips');
      view.setPage('c_position', record.side);
      tip.getChild('text_talk').text = line;
      tip.getChild('com_hero').getChild('lod').url = hero ? ResConfig.getHeroHalfUrl(hero.id) : '';
    } else {
      view.setPage('side', record.side);
      view.getChild('text_talk').text = line;
      view.getChild('text_HeroName').text = record.name === NAME ? own : (hero?.name ?? '');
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

  /** Comes in on his side; whoever spoke before listens. */
  private showSpeaker(): void {
    const { side, heroid } = this.record;
    if (side > 1) {
      this.leave(0);
      this.leave(1);
      return;
    }
    const at = side as Side;
    const other = (1 - at) as Side;
    if (this.figures[at]?.hero !== heroid || !this.figures[at]?.skeleton) {
      this.leave(at);
      const skeleton = heroid ? SkeletonTemplet.inst.createSkeleton(heroid) : null;
      this.figures[at] = { hero: heroid, skeleton };
      if (!skeleton) return;
      this.holders[at].node.addChild(skeleton);
      skeleton.play(0, true);
      this.view.getTransition(at ? 'fromRight' : 'fromLeft').play();
    }
    this.holders[at].filters = null;
    this.face(at, FIGURE);
    this.holders[other].filters = [grayFilter()];
    this.face(other, FIGURE * LISTENING);
  }

  /** They look at each other, whichever way their pictures do. */
  private face(side: Side, size: number): void {
    const faceTo = TemplateReader.getTemplateById(TemplateReader.HERO, this.figures[side]?.hero ?? 0)?.faceTo ?? 0;
    this.holders[side].setScale(side === faceTo ? size : -size, size);
  }

  private leave(side: Side): void {
    this.figures[side]?.skeleton?.destroy();
    this.figures[side] = null;
  }

  /** Closes in on what the words are about. */
  private frame(): void {
    const { view, record } = this;
    const frame = view.getChild('img_frame');
    view.setPage('show_mask', record.com ? 1 : 0);
    Tween.clearAll(frame);
    frame.setXY(0, 0);
    frame.setSize(view.width, view.height);
    if (!record.com) return;
    const middle = middleOf(record.com);
    const at = view.stageToLocal(middle.x, middle.y);
    const size = record.com.stageScale / view.scaleX;
    const width = record.com.width * size + FRAME_ROOM;
    const height = record.com.height * size + FRAME_ROOM;
    Tween.to(frame, { x: at.x - width / 2, y: at.y - height / 2, width, height }, FRAME_TIME, Ease.quadOut);
  }

  private seen(): void {
    this.seenSince = timer.now;
  }

  private onTap(): void {
    if (timer.now - this.seenSince < NOT_READ_YET) return;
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
    this.leave(0);
    this.leave(1);
    this.view.setPage('show_mask', 0);
  }
}
