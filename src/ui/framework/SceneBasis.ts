import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { ComponentBasis } from './ComponentBasis';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Id of the simple graphics mode in the table of the player's settings. */
const EASY_MODE_SETTING = 8;
const SLOW_GAME_TEXT = 802097;
const CHANGE_LATER_TEXT = 105762;
/** Page of the player's window with the settings. */
const SETTINGS_TAB = 1;
/** Result of `SysGameConfig.getFrameLag` for a frame rate that has dropped, but not heavily. */
const NOTICEABLE_LAG = 1;
/** Seconds over which the frame rate is measured. */
const MEASURED_SECONDS = 10;
/** Seconds after entering a scene in which the frame rate is ignored, because pictures are still loading. */
const IGNORED_SECONDS = 10;

/** Base class of the scenes, which lie below all panels. */
export class SceneBasis<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  /** Whether the scene offers the simple graphics mode when the frame rate stays low. */
  isShowLowPerformanceTips = false;
  private secondsSeen = 0;

  SceneEnable(): void {
    this.isLoopLowPerformance();
  }

  /** Starts to watch the frame rate if the simple graphics mode can be offered. */
  isLoopLowPerformance(): void {
    if (!this.isShowLowPerformanceTips) return;
    const { CharData } = ManageBasis;
    const minLevel = TemplateReader.getTemplateById(TemplateReader.PLAYER_SETTING, EASY_MODE_SETTING)?.lv ?? Infinity;
    if (CharData.lv < minLevel || CharData.RMapEasyModel || CharData.ShowEasyModel) return;
    this.secondsSeen = 0;
    timer.loop(1000, this, this.LowPerformanceTips);
  }

  /** Called before a scene change closes the panels and disables this scene. */
  SceneDisableNotice(): void {}

  SceneDisable(): void {
    timer.clear(this, this.LowPerformanceTips);
  }

  /** Called every second. Offers the simple graphics mode, once after a login, if the frame rate is very low. */
  LowPerformanceTips(): void {
    const { CharData, PanelManage } = ManageBasis;
    // Do not offer the simple graphics mode now: the loading screen or the tutorial's dialog would cover the message
    // box.
    const isCovered = [PanelManageIdx.SCENE_JUMP_ANIM, PanelManageIdx.GUIDE_DIALOG_TALK].some((id) =>
      PanelManage.IsPanelShow(id),
    );
    if (isCovered || ++this.secondsSeen < IGNORED_SECONDS) return;
    const isSlow = SysGameConfig.getFrameLag(MEASURED_SECONDS) > NOTICEABLE_LAG;
    const { ShowEasyModel: wasOffered, RMapEasyModel: isAlreadyOn } = CharData;
    if (SysGameConfig.GUIDE_ONGOING || !isSlow || isAlreadyOn || wasOffered) return;
    CharData.ShowEasyModel = true;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(SLOW_GAME_TEXT),
      okHandler: Callback.of(this, () => openPanel(PanelManageIdx.PLAYER_HEAD, { tab: SETTINGS_TAB })),
      cancelHandler: Callback.of(this, this.sayWhereToChange),
    });
  }

  private sayWhereToChange(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(CHANGE_LATER_TEXT),
    });
  }

  /** Called when a link leads to this scene, with the link's parameters. */
  jumpTo(_parameters: ReadonlyMap<string, string>): void {}

  /** Textures that must be reloaded before the loading screen closes. */
  getTextureRecover(): string[] {
    return [];
  }
}
