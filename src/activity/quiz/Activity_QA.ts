import { explain } from '../../core/explain';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { MINUTE } from '../../core/day';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { type ActivityInfo, STATUS_CLOSED } from '../ActivityInfo';
import { getDataByDefineType } from '../heldActivities';
import { ActivityQALogic as Quiz } from './ActivityQALogic';
import { drawRanking, inkOf } from './quizRanking';
import type { QA_PlayerInfo } from './quizRecords';
import { Phase, phaseOf, getUploadPos, quadrantOf } from './quizRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const QUESTION_TEXT = 108347;
const WORTH_TEXT = 108384;
const POINTS_TEXT = 105642;
const LEAVE_TEXT = 108345;
const LETTERS: readonly TextId[] = [108351, 108352, 108353, 108354];
const QUADRANTS = ['com_answerA', 'com_answerB', 'com_answerC', 'com_answerD'] as const;
const MS_PER_SECOND = 1000;
const FIGURE_SCALE = 0.5;
/** Number of seconds before the end in which the remaining time is animated. */
const ANIMATED_SECONDS = 5;
const NOWHERE = -1;

/** A player in the arena: an animated hero (`figure`) with a name plate. */
interface Avatar {
  figure: GameAniBase;
  plate: UiOf<'QuestionsAnswer/com_model'>;
  x: number;
  y: number;
  /** Destination of the hero while he walks. */
  to: { x: number; y: number } | null;
}

/** Window of the quiz: each player walks to the quadrant of the answer that he thinks is right. */
export class Activity_QA extends QF_Dialog<'QuestionsAnswer/QuestionsAnswer'> {
  private readonly plrObjs = new Map<number, Avatar>();
  private phase = Phase.WAITING;
  private tarTime = 0;
  private sltIdx = NOWHERE;
  private lastPos = '';
  private lastFrame = 0;
  private isEnd = false;

  constructor() {
    super('QuestionsAnswer/QuestionsAnswer');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getDialogBg('courtyard');
    this.fillScreen(view.getChild('lod_bg'));
    view.getChild('com_section').onClick(this, this.doMove);
    view.getChild('btn_close').onClick(this, this.doClose);
    view.getChild('btn_rank').onClick(this, () => {
      if (this.phase === Phase.ENDED) openPanel(PanelManageIdx.ACTIVITY_QARESULT);
      else this.openRank();
    });
    const rank = view.getChild('com_rank');
    rank.getChild('btn_unExpand').onClick(this, this.closeRank);
    rank.getChild('btn_screen').onClick(this, this.hidePlayer);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.QUIZ_HELP, help));
  }

  private get activity(): ActivityInfo | null {
    return getDataByDefineType(ActivityDefineType.QA);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { activity } = this;
    if (!activity || activity.status === STATUS_CLOSED) return false;
    this.isEnd = false;
    this.closeRank();
    const events = {
      [GameEventType.QA_ENTERORMOVE]: this.refPlayers,
      [GameEventType.QA_QUEST_UPDATE]: this.refQuest,
      [GameEventType.QA_SRANK_UPDATE]: this.refSimpleRank,
      [GameEventType.QA_CRANK_UPDATE]: this.showCompleteRank,
      [GameEventType.ACTIVITY_UPDATE]: this.checkAct,
    };
    for (const [event, handler] of Object.entries(events)) GameEventManager.on(event, this, handler);
    this.lastFrame = timer.now;
    timer.frameLoop(1, this, this.everyFrame);
    timer.loop(MS_PER_SECOND, this, this.refTime);
    this.enter();
    return true;
  }

  /**
   * Called when the window opens and after a lost connection. Keeps the question, unless it belongs to an earlier quiz.
   */
  private enter(): void {
    [this.lastPos, this.sltIdx] = ['', NOWHERE];
    if (Number(Quiz.questInfo?.qdt[0]) < (this.activity?.startTime ?? 0)) Quiz.questInfo = null;
    const ownPlayer = Quiz.playerDts[CharData.playerUid];
    Quiz.playerDts = ownPlayer ? { [CharData.playerUid]: ownPlayer } : {};
    this.refQuest();
    Quiz.sendQuestEnterReq();
  }

  override socketReconnect(): void {
    this.enter();
  }

  override onHide(): void {
    super.onHide();
    for (const uid of [...this.plrObjs.keys()]) this.dropAvatar(uid);
    Quiz.quitQuest();
  }

  private get arena() {
    return this.view.getChild('com_section');
  }

  private get ownAvatar(): Avatar | undefined {
    return this.plrObjs.get(CharData.playerUid);
  }

  override resize(): void {
    super.resize();
    const { view } = this;
    if (!view) return;
    const { width, height } = view.getChild('com_section');
    const before = view.getChild('com_section').getChild(QUADRANTS[0]);
    const [wider, higher] = [width / 2 / before.width, height / 2 / before.height];
    // A player answers by the quadrant in which his hero stands, so positions are scaled when the size of the arena
    // changes.
    this.plrObjs?.forEach((avatar) => {
      for (const spot of [avatar, avatar.to]) if (spot) [spot.x, spot.y] = [spot.x * wider, spot.y * higher];
    });
    QUADRANTS.forEach((name, at) => {
      const part = view.getChild('com_section').getChild(name);
      part.setSize(width / 2, height / 2);
      part.setXY((at % 2) * (width / 2), at < 2 ? 0 : height / 2);
    });
  }

  // Drawing and moving the players' heroes

  private refPlayers(): void {
    if (this.phase === Phase.ENDED) return;
    for (const uid of [...this.plrObjs.keys()]) if (!Quiz.playerDts[uid]) this.dropAvatar(uid);
    const { width, height } = this.arena;
    for (const [key, player] of Object.entries(Quiz.playerDts)) {
      const uid = Number(key);
      const to = { x: Math.floor((player.x + 0.5) * width), y: Math.floor((player.y + 0.5) * height) };
      const avatar = this.plrObjs.get(uid);
      if (!avatar) {
        this.addAvatar(uid, player, to);
        continue;
      }
      // `refPlayers` runs when any player moves. A hero who is already walking to his position must not start again.
      const goal = avatar.to ?? avatar;
      if (uid !== CharData.playerUid && (goal.x !== to.x || goal.y !== to.y)) this.walk(avatar, to);
    }
    this.refSimpleRank();
  }

  private addAvatar(uid: number, { defId, name }: QA_PlayerInfo, { x, y }: { x: number; y: number }): void {
    const figure = new GameAniBase();
    figure.setData(defId, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    figure.scale.set(FIGURE_SCALE);
    const plate = UiPackage.createComponent('QuestionsAnswer/com_model')!;
    plate.getChild('text_name').text = name;
    plate.setPage('c_player', uid === CharData.playerUid);
    this.arena.node.addChild(figure);
    this.arena.addChild(plate);
    this.plrObjs.set(uid, { figure, plate, x, y, to: null });
    this.hidePlayer();
  }

  private dropAvatar(uid: number): void {
    const avatar = this.plrObjs.get(uid);
    avatar?.figure.destroy();
    avatar?.plate.dispose();
    this.plrObjs.delete(uid);
  }

  private walk(avatar: Avatar, to: { x: number; y: number }): void {
    avatar.to = to;
    const dir = BattleFormula.calcDir(avatar.x, avatar.y, to.x, to.y);
    avatar.figure.playAni(BattleConfig.UNIT_BEHAVIOR_RUN, dir, null, false, true);
  }

  private doMove({ stageX, stageY }: PointerInfo): void {
    if (!this.ownAvatar || this.phase === Phase.CLOSING || this.phase === Phase.SHOWN) return;
    const { width, height } = this.arena;
    const { x, y } = this.arena.stageToLocal(stageX, stageY);
    // The pointer may leave the arena, but the hero has to stay inside.
    this.walk(this.ownAvatar, { x: Math.min(width, Math.max(0, x)), y: Math.min(height, Math.max(0, y)) });
  }

  private everyFrame(): void {
    const passed = timer.now - this.lastFrame;
    this.lastFrame = timer.now;
    const step = (passed * this.arena.width) / 2 / numberSetting(Setting.QUIZ_WALK) / MS_PER_SECOND;
    for (const avatar of this.plrObjs.values()) this.moveAvatar(avatar, step);
    this.checkPos();
  }

  private moveAvatar(avatar: Avatar, step: number): void {
    if (avatar.to) {
      const dx = avatar.to.x - avatar.x;
      const dy = avatar.to.y - avatar.y;
      const way = Math.hypot(dx, dy);
      const share = way > step ? step / way : 1;
      avatar.x += dx * share;
      avatar.y += dy * share;
      if (share === 1) {
        avatar.to = null;
        avatar.figure.playAni(BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.DIR_BOTTOM, null, false, true);
      }
    }
    avatar.figure.position.set(avatar.x, avatar.y);
    avatar.plate.setXY(avatar.x, avatar.y + 24);
  }

  /** The player's answer is the quadrant in which his hero stands. */
  private checkPos(): void {
    if (!this.ownAvatar || this.phase === Phase.ENDED) return;
    const { width, height } = this.arena;
    const quadrant = quadrantOf(this.ownAvatar.x, this.ownAvatar.y, width, height);
    if (quadrant === this.sltIdx) return;
    this.sltIdx = quadrant;
    QUADRANTS.forEach((name, at) => this.arena.getChild(name).setPage('c_state', at === quadrant));
    if (this.phase === Phase.ANSWERING || this.phase === Phase.CLOSING) this.sendPosition();
  }

  private sendPosition(): void {
    const { width, height } = this.arena;
    this.lastPos = getUploadPos(this.ownAvatar!.x, this.ownAvatar!.y, width, height);
    Quiz.sendMoveAndAnserReq(this.sltIdx + 1, CharData.playerUid, this.lastPos);
  }

  // Questions and remaining time

  private refTime(): void {
    const { ownAvatar: own, arena } = this;
    if (own && this.phase !== Phase.ENDED && getUploadPos(own.x, own.y, arena.width, arena.height) !== this.lastPos)
      this.sendPosition();
    const secondsLeft = Math.max(0, Math.ceil(this.tarTime - CharData.getCurServerTime()));
    if (this.tarTime && !secondsLeft) this.refQuest();
    const top = this.view.getChild('com_top');
    const isRunning = this.tarTime > 0 && secondsLeft > 0;
    top.getChild('text_time').text = isRunning
      ? secondsLeft < MINUTE
        ? `${secondsLeft}s`
        : TimeUtil.numberToTime(secondsLeft)
      : '';
    if (isRunning && secondsLeft <= ANIMATED_SECONDS) top.getTransition('ani_num').play();
  }

  private refQuest(): void {
    const quest = Quiz.questInfo;
    const before = this.phase;
    const { phase, until } = phaseOf(quest, CharData.getCurServerTime(), {
      start: this.activity?.startTime ?? 0,
      answering: numberSetting(Setting.QUIZ_ANSWER_TIME),
      closing: numberSetting(Setting.QUIZ_CLOSING),
      pause: numberSetting(Setting.QUIZ_PAUSE),
      questions: numberSetting(Setting.QUIZ_QUESTIONS),
    });
    [this.phase, this.tarTime] = [phase, until];
    const isAsked = phase !== Phase.WAITING && phase !== Phase.ENDED;
    const answers = isAsked ? quest!.answers : [];
    const row = quest?.id ? TemplateReader.getTemplateById(TemplateReader.QUESTIONSANSWERS, quest.id) : undefined;
    const top = this.view.getChild('com_top');
    top.getChild('text_question').text = isAsked
      ? TemplateReader.getLanguageById2(QUESTION_TEXT, quest!.index, row?.question ?? '')
      : TemplateReader.getLanguageById(phase === Phase.ENDED ? Text.IS_OVER : Text.STARTS_SOON);
    top.getChild('text_baseCount').text = isAsked ? TemplateReader.getLanguageById2(WORTH_TEXT, row?.score ?? 0) : '';
    this.drawAnswers(answers, row);
    if (phase !== before) this.enterPhase(phase, answers);
  }

  /** Draws the answers, and marks the right one once it is shown. `row` contains their texts. */
  private drawAnswers(answers: readonly number[], row: object | undefined): void {
    const texts = row as Record<string, unknown> | undefined;
    const rightPage = (at: number) => (this.phase === Phase.SHOWN && !answers[at] ? 1 : 0);
    const list = this.view.getChild('com_top').getChild('lst_answer');
    list.setRenderer(this, (at: number, item: UiOf<'QuestionsAnswer/QuestionsAnswer.com_top.lst_answer_item'>) => {
      const text = texts?.[answers[at] ? `answerError${answers[at]}` : 'answerRight'] ?? '';
      item.getChild('text_answer').text = TemplateReader.getLanguageById2(LETTERS[at], text);
      item.setPage('c_right', rightPage(at));
    });
    list.numItems = answers.length;
    QUADRANTS.forEach((name, at) => this.arena.getChild(name).setPage('c_right', rightPage(at)));
  }

  /**
   * Animates the heroes for a new phase. Requests the ranking when the quiz ends, and after each question if the
   * ranking is open.
   */
  private enterPhase(phase: Phase, answers: readonly number[]): void {
    if (phase === Phase.SHOWN) this.playAct(answers.indexOf(0));
    if (phase === Phase.ANSWERING)
      for (const { figure, to } of this.plrObjs.values())
        if (!to) figure.playAni(BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.DIR_BOTTOM, null, false, true);
    if (phase === Phase.ENDED) {
      this.isEnd = true;
      Quiz.sendQuestRankReq();
    } else if (phase === Phase.SHOWN && this.isRankOpen) Quiz.sendQuestRankReq();
  }

  /** Heroes in the quadrant of the right answer cheer, all others fall. */
  private playAct(right: number): void {
    const { width, height } = this.arena;
    for (const avatar of this.plrObjs.values()) {
      avatar.to = null;
      const isRight = quadrantOf(avatar.x, avatar.y, width, height) === right;
      const behavior = isRight ? BattleConfig.UNIT_BEHAVIOR_WIN : BattleConfig.UNIT_BEHAVIOR_DEAD;
      avatar.figure.playAni(behavior, BattleConfig.DIR_BOTTOM, null, true);
    }
    const clip = this.arena.getChild('ani_right');
    const place = this.arena.getChild(QUADRANTS[right] ?? QUADRANTS[0]);
    clip.setXY(place.x + (place.width - clip.width) / 2, place.y + (place.height - clip.height) / 2);
    this.arena.addChild(clip);
    clip.playOnce();
  }

  // Ranking beside the arena

  private get isRankOpen(): boolean {
    return this.view.getController('c_expand').selectedIndex === 1;
  }

  private openRank(): void {
    this.view.setPage('c_expand', 1);
    Quiz.sendQuestRankReq();
  }

  private closeRank(): void {
    this.view.setPage('c_expand', 0);
  }

  private refSimpleRank(): void {
    const button = this.view.getChild('btn_rank');
    button.getChild('text_count').text = TemplateReader.getLanguageById2(Text.MY_POINTS, Quiz.myPoint);
    const curFirstUid = Quiz.simpleRankDt[0]?.playerUid;
    for (const [uid, { plate }] of this.plrObjs) plate.setPage('c_first', uid === curFirstUid);
    ([1, 2, 3] as const).forEach((place, at) => {
      const leader = Quiz.simpleRankDt[at];
      const line = button.getChild(`com_place${place}`);
      line.setPage('c_none', leader ? 0 : 1);
      if (leader) PlayerHeadFrameLogic.showHeadOf(line.getChild('com_head'), `${leader.defId}`);
      const [name, count] = [line.getChild('text_name'), line.getChild('text_count')];
      name.text = leader?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
      count.text = leader ? TemplateReader.getLanguageById2(POINTS_TEXT, leader.point) : '';
      name.color = count.color = inkOf(leader);
    });
  }

  private showCompleteRank(): void {
    if (this.isEnd) {
      this.isEnd = false;
      Quiz.doOpenRank(1, true);
    }
    const panel = this.view.getChild('com_rank');
    drawRanking(panel.getChild('lst_rank'), panel.getChild('com_player'));
  }

  /** The button hides the other players, because among them it is hard to find one's own hero. */
  private hidePlayer(): void {
    const isHidden = (this.view.getChild('com_rank').getChild('btn_screen') as UiComponent & { selected: boolean })
      .selected;
    for (const [uid, { figure }] of this.plrObjs) figure.visible = uid === CharData.playerUid || !isHidden;
  }

  // Closing the window

  private doClose(): void {
    this.closeRank();
    if (this.phase === Phase.ENDED) {
      this.closeInterfaceAndRestore();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.QA_EXIT,
      content: TemplateReader.getLanguageById(LEAVE_TEXT),
      okHandler: Callback.of(this, this.closeInterfaceAndRestore),
    });
  }

  private checkAct(): void {
    // Stays open after the end of the quiz, because the player may be reading the final ranking.
    if (this.phase === Phase.ENDED || (this.activity && this.activity.status !== STATUS_CLOSED)) return;
    this.closeRank();
    this.closeInterfaceAndRestore();
  }
}
