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

const LOADED_PERCENT = 50;
const RECOVERED_PERCENT = 20;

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

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (record?.isBack()) return false;
    super.onDisplay(record);
    const scope = ManageBasis.CrossServerLogic?.isCrossService() ? '1' : '0';
    const tips = TemplateReader.getTemplateArray(TemplateReader.SCENESWITCH).filter(
      (row) => row.scope === scope && row.userlv <= (ManageBasis.CharData?.lv ?? 0),
    );
    const row = tips[ComFunConfig.randRange(0, Math.max(tips.length - 1, 0))];
    if (this.tip) this.tip.text = row?.memo ?? '';
    if (this.picture) this.picture.url = ResConfig.getSceneJumpInfoImage(this.choosePicture(row?.pic ?? ''));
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
    if (share >= 1) timer.frameLoop(1, this, this.run);
  }

  private run(): void {
    this.show(Math.min(this.value + 3, 100));
    if (this.value < 100) return;
    timer.clear(this, this.run);
    if (!ManageBasis.GuideMain?.isFirstLogin(Callback.of(this, this.finish))) this.finish();
  }

  private finish(): void {
    const { PanelManage, SceneManage, PopPanelLogic, GuideMain, classes } = ManageBasis;
    GuideMain?.isHaveGuide();
    PanelManage.hidePanel(PanelManageIdx.SCENE_JUMP_ANIM);
    const scene = SceneManage.CurrSceneID;
    if (scene !== SceneType.BATTLE) QF_SoundManager.playerMusic(scene);
    PopPanelLogic.popPanel(true);
    GameEventManager.event(GameEventType.SCENE_JUMP_ANIMATION_HIDE);
    if (
      !this.manual ||
      (scene !== SceneType.HOME && scene !== SceneType.WMAP) ||
      !classes.LegionData.isNeedPopJoinLegion()
    )
      return;
    openPanel(PanelManageIdx.LEGION_JOIN, { c_style: 1 });
  }

  private choosePicture(ofTip: string): string {
    const season = ManageBasis.CrossServerLogic;
    const hostPicture = season && season.changeAniNum++ === 0 ? askHostPage<string>('getSdkJumpSceneUrl') : undefined;
    if (hostPicture) return hostPicture;
    return ofTip && loader.has(ResConfig.getSceneJumpInfoImage(ofTip)) ? ofTip : TemplateReader.getGameConfig(930019);
  }

  private show(value: number): void {
    this.value = value;
    if (this.bar) this.bar.value = value;
    if (this.rate) this.rate.text = `${Math.floor(value)}%`;
  }
}
