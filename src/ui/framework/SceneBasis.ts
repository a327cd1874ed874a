import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { ComponentBasis } from './ComponentBasis';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

const EASY_MODE_SETTING = 8;
/** Seconds in which a new scene still loads pictures: they say nothing of how fast it will be. */
const SETTLES = 10;

/** A scene: what lies under all panels. */
export class SceneBasis<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  /** Offers the light display when the frames stay slow. */
  isShowLowPerformanceTips = false;
  private secondsSeen = 0;

  SceneEnable(): void {
    this.isLoopLowPerformance();
  }

  /** Watches the frames from now on, if the light display can be offered. */
  isLoopLowPerformance(): void {
    if (!this.isShowLowPerformanceTips) return;
    const { CharData } = ManageBasis;
    const from = TemplateReader.getTemplateById(TemplateReader.PLAYER_SETTING, EASY_MODE_SETTING)?.lv ?? Infinity;
    if (CharData.lv < from || CharData.RMapEasyModel || CharData.ShowEasyModel) return;
    this.secondsSeen = 0;
    timer.loop(1000, this, this.LowPerformanceTips);
  }

  /** A change is about to take the scene down. */
  SceneDisableNotice(): void {}

  SceneDisable(): void {
    timer.clear(this, this.LowPerformanceTips);
  }

  LowPerformanceTips(): void {
    const { CharData, PanelManage } = ManageBasis;
    // Below people who talk nobody could answer.
    const isCovered = [PanelManageIdx.SCENE_JUMP_ANIM, PanelManageIdx.GUIDE_DIALOG_TALK].some((id) =>
      PanelManage.IsPanelShow(id),
    );
    if (isCovered || ++this.secondsSeen < SETTLES) return;
    if (
      SysGameConfig.GUIDE_ONGOING ||
      SysGameConfig.getFrameLag(10) <= 1 ||
      CharData.RMapEasyModel ||
      CharData.ShowEasyModel
    )
      return;
    CharData.ShowEasyModel = true;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(802097),
      okHandler: Callback.of(this, () => openPanel(PanelManageIdx.PLAYER_HEAD, { tab: 1 })),
      cancelHandler: Callback.of(this, () =>
        openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: 2, content: TemplateReader.getLanguageById(105762) }),
      ),
    });
  }

  /** A link leads here, with its parameters. */
  jumpTo(_parameters: ReadonlyMap<string, string>): void {}

  /** Pictures that must be back before the curtain goes up. */
  getTextureRecover(): string[] {
    return [];
  }
}
