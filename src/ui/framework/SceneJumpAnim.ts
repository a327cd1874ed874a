import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { timer } from '../../engine/Timers';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import type { UiText } from '../../engine/ui/UiText';
import { QF_Dialog } from './QF_Dialog';
import { QF_SoundManager } from './QF_SoundManager';

// Parts of the progress bar: loading files, then reloading released textures. The rest fills at an even speed.
const LOADED_PERCENT = 50;
const RECOVERED_PERCENT = 20;
const PERCENT_PER_FRAME = 3;
/** `c_style` of the window `LEGION_JOIN` if it opens without a tap, to suggest joining a legion. */
const SUGGESTION_STYLE = 1;
/** Id of the setting with the file name of the usual picture. */
const USUAL_PICTURE_SETTING = 930019;

/** Values of the column `scope`: where a tip is shown. */
enum TipScope {
  USUAL = '0',
  SEASON = '1',
}

/** The loading screen between two scenes: a picture, a tip and a progress bar. */
export class SceneJumpAnim extends QF_Dialog<'SceneSwitch/Com_SceneSwitch'> {
  /** Whether the player started the scene change with a button. */
  manual = false;
  private readonly bar: UiProgressBar | null;
  private readonly tip: UiText | null;
  private readonly rate: UiText | null;
  private readonly picture: UiLoader | null;
  private value = 0;

  constructor() {
    super('SceneSwitch/Com_SceneSwitch', { withBg: true });
    this.no_notch = this.no_bars = true;
    this.bar = this.view?.findChild('progress_bar') ?? null;
    this.tip = this.view?.findChild('text_prompt') ?? null;
    this.rate = this.view?.findChild('text_rate') ?? null;
    this.picture = this.view?.findChild('lod_info') ?? null;
    if (this.bar) this.bar.max = 100;
  }

  /** Shows a random tip with its picture. There are special tips for seasons (contests of four servers). */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const isReopened = record?.isBack();
    // The scene change is over by then, so nothing would close the loading screen again.
    if (isReopened) return false;
    super.onDisplay(record);
    const scope = ManageBasis.CrossServerLogic?.isCrossService() ? TipScope.SEASON : TipScope.USUAL;
    const level = ManageBasis.CharData?.lv ?? 0;
    const tips = TemplateReader.getTemplateArray(TemplateReader.SCENESWITCH).filter(
      (tip) => tip.scope === scope && tip.userlv <= level,
    );
    const chosen = tips[ComFunConfig.randRange(0, Math.max(tips.length - 1, 0))];
    if (this.tip) this.tip.text = chosen?.memo ?? '';
    if (this.picture) this.picture.url = ResConfig.getSceneJumpInfoImage(this.choosePicture(chosen?.pic ?? ''));
    // Resets the progress bar.
    this.show(0);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.show(0);
  }

  /** Shows the loading progress, from 0 to 1, in the first half of the bar. */
  setProgress(share: number): void {
    this.show(Math.max(this.value, share * LOADED_PERCENT));
  }

  /** Shows which share of the released textures is reloaded. At 1, the bar runs to its end and the screen closes. */
  setRecover(share: number): void {
    this.show(Math.max(this.value, LOADED_PERCENT + share * RECOVERED_PERCENT));
    if (share >= 1) timer.frameLoop(1, this, this.fillBar);
  }

  /** Called each frame when everything is loaded. A new player begins the tutorial when the bar is full. */
  private fillBar(): void {
    this.show(Math.min(this.value + PERCENT_PER_FRAME, 100));
    if (this.value < 100) return;
    timer.clear(this, this.fillBar);
    const beginsTutorial = ManageBasis.GuideMain?.isFirstLogin(Callback.of(this, this.finish));
    if (!beginsTutorial) this.finish();
  }

  /** Closes the loading screen and starts what has waited for this: the tutorial, the music and pop-ups. */
  private finish(): void {
    const { PanelManage, SceneManage, PopPanelLogic, GuideMain, classes } = ManageBasis;
    // Resumes the tutorial of a player who has interrupted it.
    GuideMain?.isHaveGuide();
    PanelManage.hidePanel(PanelManageIdx.SCENE_JUMP_ANIM);
    const scene = SceneManage.CurrSceneID;
    // A battle chooses its own music.
    if (scene !== SceneType.BATTLE) QF_SoundManager.playerMusic(scene);
    PopPanelLogic.popPanel(true);
    GameEventManager.event(GameEventType.SCENE_JUMP_ANIMATION_HIDE);
    const isHomeOrMap = scene === SceneType.HOME || scene === SceneType.WMAP;
    const hasChosenScene = this.manual;
    if (hasChosenScene && isHomeOrMap && classes.LegionData.isNeedPopJoinLegion())
      openPanel(PanelManageIdx.LEGION_JOIN, { c_style: SUGGESTION_STYLE });
  }

  /** The first loading screen can show a picture of the host page. All others show that of the tip, if it is loaded. */
  private choosePicture(tipPicture: string): string {
    const { CrossServerLogic } = ManageBasis;
    const isFirst = !!CrossServerLogic && CrossServerLogic.changeAniNum++ === 0;
    const hostPicture = isFirst ? askHostPage<string>('getSdkJumpSceneUrl') : undefined;
    if (hostPicture) return hostPicture;
    const isLoaded = !!tipPicture && loader.has(ResConfig.getSceneJumpInfoImage(tipPicture));
    return isLoaded ? tipPicture : TemplateReader.getGameConfig(USUAL_PICTURE_SETTING);
  }

  private show(value: number): void {
    this.value = value;
    if (this.bar) this.bar.value = value;
    if (this.rate) this.rate.text = `${Math.floor(value)}%`;
  }
}
