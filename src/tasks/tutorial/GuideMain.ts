import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { lessonEnd } from '../../core/lessonEnd';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { GameUI } from '../../ui/framework/GameUI';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { doActionFirst, doActionSecond, doActionThird, undoActions } from './actions';
import { GuideLogic, type GuideRow } from './GuideLogic';
import { GuideRunManage } from './GuideRunManage';
import { PreLoadManage } from './PreLoadManage';
import { isFree } from './sight';
import { owedBattle, SKIPPED_FROM, startOf } from './starts';
import { rowOf, stepsFrom } from './steps';

type FunctionRow = RowOf<typeof TemplateReader.FUNCTION_LV>;

const DRUM_GROUP = 4101;
/** A save point that leads nowhere so often is given up. */
const MOST_TRIES = 3;
/** Milliseconds. */
const LOOK_AGAIN = 500;

const isDone = (step: number) => CharData.GuideDone.includes(String(lessonEnd(step)));

/** Leads new players through the game: which lesson starts, what follows, where it goes on after a reload, how it ends. */
export class GuideMain {
  private static _instance: GuideMain | null = null;
  /** What goes on when the film of the native app is over. */
  static VideoShowHandler: Callback | null = null;

  m_curGuideId = 0;
  /** Steps that lead back to a save point, before its own next one. */
  private replay: number[] = [];
  private runner: GuideRunManage | null = null;
  /** The step that was lost last, and how often. */
  private lost = { step: 0, times: 0 };
  private levelAtStart = 0;
  private m_MASK: UiComponent | null = null;

  static get instance(): GuideMain {
    return (GuideMain._instance ??= new GuideMain());
  }

  private constructor() {
    GameEventManager.on(E.GUIDE_STEP_JUMP, this, this.skip);
    GameEventManager.on(E.GUIDE_SHOW_MASK, this, this.showMASK);
    GameEventManager.on(E.GUIDE_OVER, this, this.guideOver);
    GameEventManager.on(E.GUIDE_OPEN, this, this.GuideOpen);
    // It has ended when the line went down between two steps. Back on the line, the player stays where he was.
    GameEventManager.on(E.LOGIN_REGISTER_SUCCESS, this, () => this.isHaveGuide());
  }

  // Starting

  /** True when the opening starts now; then `goOn` runs as soon as the player sees the game. */
  isFirstLogin(goOn: Callback | null = null): boolean | undefined {
    if (!GameConfig.guideValid || SysGameConfig.GUIDE_ONGOING) return undefined;
    const [first] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
    if (CharData.GuideStep !== 0 || !first) return false;
    SysGameConfig.GUIDE_ONGOING = true;
    this.guideStart();
    this.playVideo(first.step, goOn);
    return true;
  }

  private playVideo(step: number, goOn: Callback | null): void {
    GuideMain.VideoShowHandler = goOn;
    if (ManageBasis.SdkProcess.PlayVideo()) {
      QF_SoundManager.stopMusic();
      return;
    }
    openPanel(P.GUIDE_DIALOG_VIDEO, {
      guideStep: step,
      successCallback: Callback.of(null, () => {
        this.RunGuide(step);
        runHandler();
      }),
    });
  }

  /** The native app has shown its film. */
  static VideoShowRunGuide(this: void): void {
    QF_SoundManager.playerMusic(ManageBasis.SceneManage.CurrSceneID);
    const [first] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
    if (first) GuideMain.instance.RunGuide(first.step);
    runHandler();
  }

  /** Goes on where the player left, or with the lesson of what his new level has opened. */
  isHaveGuide(lastLevel?: number): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN || this.isFirstLogin() !== false) return;
    // Back on the line, one that waits for the player goes on waiting.
    if (lastLevel === undefined && timer.isPending(this, this.openWhenFree)) return;
    if (!this.resume() && lastLevel !== undefined) this.isNewGuide(lastLevel);
  }

  private resume(): boolean {
    const saved = splitList(rowOf(CharData.GuideStep)?.onreload).map(Number);
    if (!saved.length || (rowOf(saved[0])?.next ?? -1) === -1) {
      const owed = owedBattle();
      return owed > 0 && this.start(owed);
    }
    this.replay = saved.slice(1);
    return this.start(saved[0]);
  }

  isNewGuide(lastLevel: number): void {
    this.checkGuide(this.getFunctionOpenArray(lastLevel));
  }

  getFunctionOpenArray(lastLevel: number): FunctionRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV).filter(
      ({ lv }) => lv > lastLevel && lv <= CharData.lv,
    );
  }

  /** Of several levels at once only the last one has its lesson; the others count as done. */
  checkGuide(rows: readonly FunctionRow[], run = true): void {
    const lessons = rows
      .filter(({ guideid }) => (rowOf(guideid)?.next ?? -1) !== -1 && !isDone(guideid))
      .sort((a, b) => a.lv - b.lv);
    for (const { lv, guideid } of lessons) {
      const isPassed = lv < CharData.lv || (guideid === DRUM_GROUP && !CharData.DrumLv);
      if (!isPassed) {
        if (run) {
          // Whoever leaves before it begins has it when he comes back.
          GuideLogic.saveStep(guideid);
          this.openWhenFree(guideid);
        }
        return;
      }
      this.m_curGuideId = guideid;
      this.stepJump();
    }
  }

  /** What the player has gone to, such as something else that his level has opened, comes first. */
  private openWhenFree(step: number): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    if (isFree()) this.GuideOpen(step);
    else timer.once(LOOK_AGAIN, this, this.openWhenFree, [step]);
  }

  sendSaveGuide(lastLevel: number, level: number): void {
    this.checkGuide(
      TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV).filter(({ lv }) => lv > lastLevel && lv <= level),
      false,
    );
  }

  haveNewGuide(lastLevel: number): boolean {
    return this.getFunctionOpenArray(lastLevel).some(({ guideid }) => !!rowOf(guideid) && !isDone(guideid));
  }

  /** Whoever leaves during the first step comes back to it. */
  GuideOpen(step: number): void {
    if (this.RunGuide(step)) GuideLogic.senRecord(rowOf(step)!);
  }

  // Running

  /** False when the step is refused, or another one takes its place. */
  RunGuide(step: number): boolean {
    return this.start(step) && this.m_curGuideId === step;
  }

  /** False when nothing begins. */
  private start(step: number): boolean {
    if (!ManageBasis.GameSocket.isConnected() || ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) {
      this.guideOver();
      return false;
    }
    const start = startOf(step);
    if (start !== step) return start > 0 && this.start(start);
    const row = rowOf(step);
    if (!row) {
      report(`the tutorial has no step ${step}`);
      return false;
    }
    if (GameConfig.guideValid && isDone(step) && !owedBattle()) return false;
    if (!SysGameConfig.GUIDE_ONGOING || !this.runner) this.guideStart();
    SysGameConfig.GUIDE_ONGOING = true;
    this.m_curGuideId = step;
    PreLoadManage.loadCheck(1, step);
    this.showIcons(row.action);
    this.runner!.run(row, (next) => this.RunEndCallBack(next));
    return true;
  }

  /** Icons at the top stay away until the player has time for them. */
  private showIcons(action: string): void {
    if (action === 'showFunIcon' || action === 'showFunIconAndFire') {
      GameEventManager.event(E.MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
      SysGameConfig.GUIDE_NEED_HIDE_FUNICON = false;
    }
    if (SysGameConfig.GUIDE_NEED_HIDE_FUNICON) GameEventManager.event(E.MAIN_INTERFACE_CLOSE_ACTIVITY_ICON);
    if (action === 'hideFunIcon') SysGameConfig.GUIDE_NEED_HIDE_FUNICON = true;
  }

  /** A step is done: what leads back to a save point comes before what follows it. */
  RunEndCallBack(next: number): void {
    for (let step = this.replay.shift(); step !== undefined; step = this.replay.shift()) if (this.start(step)) return;
    if (next > 0 && this.start(next)) return;
    const { levelAtStart } = this;
    GameEventManager.event(E.GUIDE_OVER);
    this.showHeldBack(levelAtStart);
  }

  /** What levels have brought during a lesson. */
  private showHeldBack(levelAtStart = this.levelAtStart): void {
    if (CharData.lv <= levelAtStart || ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    this.isNewGuide(levelAtStart);
    openPanel(P.FUNCTION_OPEN, { lastPlayerLv: levelAtStart });
  }

  /** What a step shows has gone: it begins anew at the last save point. When that does not help, the next one follows. */
  private tryAgain(): void {
    const step = this.m_curGuideId;
    this.lost = { step, times: step === this.lost.step ? this.lost.times + 1 : 1 };
    if (this.lost.times < MOST_TRIES && this.resume()) return;
    report(`the tutorial gives up step ${step}`, this.lost);
    this.giveUp(step);
  }

  /** The player cannot do now what a step asks for. Of a later lesson nothing is left without it. */
  private passRefused(): void {
    if (this.m_curGuideId < SKIPPED_FROM) this.giveUp(this.m_curGuideId);
    else this.skip();
  }

  private giveUp(step: number): void {
    for (const row of stepsFrom(step)) {
      this.pass(row);
      if (row.record > 0 && this.resume()) return;
    }
    this.guideOver();
    this.showHeldBack();
  }

  /** Leaves the game as the step would have left it. */
  private pass(row: GuideRow): void {
    GuideLogic.senRecord(row);
    for (const phase of [doActionFirst, doActionSecond, doActionThird]) phase(row.action);
  }

  private skip(): void {
    this.stepJump();
    this.showHeldBack();
  }

  /** Skips the rest of the lesson, and leaves the game as the lesson would have left it. */
  stepJump(): void {
    const [current, ...others] = stepsFrom(this.m_curGuideId);
    if (current) GuideLogic.senRecord(current);
    for (const row of others) this.pass(row);
    CharData.GuideStep = -1;
    this.guideOver();
  }

  private guideStart(): void {
    SysGameConfig.GUIDE_NEED_HIDE_FUNICON = true;
    this.levelAtStart = CharData.lv;
    this.lost = { step: 0, times: 0 };
    this.runner ??= new GuideRunManage(
      () => this.tryAgain(),
      () => this.passRefused(),
    );
    stage.on('resize', this, this.resize);
    GameEventManager.on(E.GUIDE_HIDE_MASK, this, this.hideMASK);
    GameEventManager.event(E.GUIDE_BEGIN);
  }

  guideOver(): void {
    this.replay = [];
    SysGameConfig.GUIDE_CURSTEPID = -1;
    SysGameConfig.GUIDE_ACTION = '';
    SysGameConfig.GUIDE_ONGOING = false;
    SysGameConfig.GUIDE_OPEN_INNOTIME = false;
    if (!this.runner) return;
    this.runner.clear();
    this.runner = null;
    this.hideMASK();
    undoActions();
    ManageBasis.PanelManage.hidePanel(P.MAP_CITYOPERATIONG);
    GameEventManager.event(E.MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
    stage.off('resize', this, this.resize);
    GameEventManager.off(E.GUIDE_HIDE_MASK, this, this.hideMASK);
  }

  // What keeps presses from the game between two steps

  showMASK(): void {
    this.m_MASK ??= UiPackage.createComponent('Common/DialogMask')!;
    this.m_MASK.name = 'Guide Mask';
    this.m_MASK.alpha = 0;
    GameUI.guideLayer.addChildAt(this.m_MASK, 0);
    this.resize();
  }

  hideMASK(): void {
    this.m_MASK?.removeFromParent();
  }

  private resize(): void {
    this.m_MASK?.setSize(stage.width, stage.height);
  }
}

function runHandler(): void {
  const goOn = GuideMain.VideoShowHandler;
  GuideMain.VideoShowHandler = null;
  goOn?.run();
}
