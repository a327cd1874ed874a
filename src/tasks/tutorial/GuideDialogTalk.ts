import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { TemplateReader } from '../../core/TemplateReader';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type GuideDialogTalkData, TalkType } from './GuideDialogTalkData';
import { middleOf } from './reach';
import { TalkFigures } from './TalkFigures';

const NAME_PLACEHOLDER = '{name}';
const FRAME_MARGIN = 30;
const FRAME_ANIMATION_MS = 500;
/** Milliseconds after a text appears in which taps are ignored: they were meant for the previous content. */
const IGNORED_TAPS_MS = 300;

/**
 * Window in which a hero speaks, in the tutorial and in battles. The text is either a speech beside the hero's figure
 * or a small tip over another panel. A tap anywhere runs the callbacks of the record, which continue the tutorial or
 * the conversation.
 *
 * The window can be opened again while it is open. The hero who spoke before then stays on the screen as the listener.
 */
export class GuideDialogTalk extends QF_Window<'Guide/GuideDialog'> {
  private record!: GuideDialogTalkData;
  private readonly figures = new TalkFigures(this.view);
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

  /** Shows the text of a hero, either as a speech or as a small tip. */
  override onDisplay(record: GuideDialogTalkData): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    this.record = record;
    // `onTap` ignores taps until shortly after the text was drawn.
    this.shownSince = Infinity;
    timer.frameOnce(1, this, this.markShown);

    // Steps of the tutorial give the opacity in percent, other callers as a fraction.
    const { maskAlpha } = record;
    this.setMaskAlpha(maskAlpha < 1 ? maskAlpha : maskAlpha / 100);
    const isTip = record.type === TalkType.TIP;
    this.view.setPage('c_personality', record.type);
    // A tap on a tip also reaches the panel below it.
    this.view.opaque = !isTip;
    const text = record.talk.replaceAll(NAME_PLACEHOLDER, CharData.charName);
    if (isTip) this.showTip(text);
    else this.showSpeech(text);
    this.frame();

    if (record.audio > 0) {
      QF_SoundManager.stopAllSound();
      QF_SoundManager.playSound(SoundType.GUIDE, record.audio);
    }
    return true;
  }

  private markShown(): void {
    this.shownSince = timer.now;
  }

  /** A tip explains the panel below it. The tap that continues also presses that panel. */
  private showTip(text: string): void {
    this.currRemoveMask();
    stage.on('click', this, this.onTap);
    const { side: position, heroid } = this.record;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroid);
    this.view.setPage('c_position', position);
    const tip = this.view.getChild('com_tips');
    tip.getChild('text_talk').text = text;
    tip.getChild('com_hero').getChild('lod').url = hero ? ResConfig.getHeroHalfUrl(hero.id) : '';
  }

  /** Shows the text beside the hero who speaks. */
  private showSpeech(text: string): void {
    const { view } = this;
    const { side, heroid, name } = this.record;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroid);
    const isPlayerSpeaking = name === NAME_PLACEHOLDER;
    view.setPage('side', side);
    view.getChild('text_talk').text = text;
    view.getChild('text_HeroName').text = isPlayerSpeaking ? CharData.charName : (hero?.name ?? '');
    this.showSpeaker();
    // The figure of the hero may still be loading.
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showSpeaker);
  }

  private showSpeaker(): void {
    this.figures.showSpeaker(this.record.side, this.record.heroid);
  }

  /** Shrinks the frame from the whole screen to the object that the text is about. */
  private frame(): void {
    const { view } = this;
    const { com: subject } = this.record;
    const shrinkFrame = view.getChild('img_frame');
    view.setPage('show_mask', !!subject);
    Tween.clearAll(shrinkFrame);
    shrinkFrame.setXY(0, 0);
    shrinkFrame.setSize(view.width, view.height);
    if (!subject) return;
    const middleOnStage = middleOf(subject);
    const middle = view.stageToLocal(middleOnStage.x, middleOnStage.y);
    const scale = subject.stageScale / view.scaleX;
    const width = subject.width * scale + FRAME_MARGIN;
    const height = subject.height * scale + FRAME_MARGIN;
    const area = { x: middle.x - width / 2, y: middle.y - height / 2, width, height };
    Tween.to(shrinkFrame, area, FRAME_ANIMATION_MS, Ease.quadOut);
  }

  /** A tap closes the text and continues what has opened it: a step of the tutorial, or a conversation in a battle. */
  private onTap(): void {
    const isTooEarly = timer.now - this.shownSince < IGNORED_TAPS_MS;
    if (isTooEarly) return;
    stage.off('click', this, this.onTap);
    Tween.clearAll(this.view.getChild('img_frame'));
    const { record } = this;
    const { successCallback, nextCallback, cb_BattleCtrl: showNextInBattle } = record;
    // Further taps must not continue the tutorial again.
    record.successCallback = record.nextCallback = null;
    successCallback?.run();
    nextCallback?.run();
    showNextInBattle?.run();
    const { isNeedClosk: closesAfterTap } = record;
    if (closesAfterTap) this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
    this.view.setPage('show_mask', false);
  }
}
