import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { sumRewards } from '../tasks/taskRules';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { type FunctionRow } from '../core/functionTargets';
import { MainUnderUI } from './MainUnderUI';
import type { PlayerUplevelData } from './PlayerUplevelData';
import { nextFeaturesAfter, presentFeatures, startLesson } from './levelUnlocks';

const PLACE = 'courtyard';
const FEATURE_OPENS_AT_TEXT = 105470;
const MAX_REWARDS = 6;
/** Pages of the controller `c_function`. */
enum NextFeature {
  SHOWN,
  NONE,
}

/**
 * Presents a new level: its rewards and the next game feature to unlock.
 *
 * After a battle the window waits until the player is back in his city or on the world map, and then presents all new
 * levels together: the level-ups from 5 to 6 and from 6 to 7 as a single one from 5 to 7. The window closes when the
 * player takes the rewards. `onHideSuccess` then continues with what the new levels have unlocked.
 */
export class PlayerUplevel extends QF_Window<'PlayerUplevel/PlayerUplevel_new'> {
  // The presented level-ups: from which level (5 in the example) to which one (7). They stay after the window has closed.
  private levelBefore = 0;
  private presentedLevel = 0;
  /** While level-ups wait for their presentation: the level before the first of them. Otherwise `Infinity`. */
  private lowestUnshownLevel = Infinity;
  private rewards: string[] = [];
  private nextFeatures: FunctionRow[] = [];
  private readonly rewardList = this.view.getChild('lst_item');
  private readonly featureList = this.view.getChild('lst_function');

  constructor() {
    super('PlayerUplevel/PlayerUplevel_new', { maskAlpha: 0.9, mode: 'full' });
    this.view.getChild('lod_bg').url = ResConfig.getDialogBg(PLACE);
    this.rewardList.setRenderer(this, this.onRenderItem);
    this.featureList.setRenderer(this, this.onRenderFunction);
    this.view.getChild('btn_getReward').onClick(this, this.takeRewards);
  }

  /**
   * Presents a new level in the home city or on the world map. In other scenes, the window stays closed, and
   * `onSceneChanged` opens it again when the player returns. Further level-ups can follow in the meantime.
   */
  override onDisplay(record: PlayerUplevelData | null = null): boolean {
    super.onDisplay(record);
    const previousLevel = record?.lastPlayerLv ?? this.levelBefore;
    this.lowestUnshownLevel = Math.min(this.lowestUnshownLevel, previousLevel);
    this.levelBefore = this.lowestUnshownLevel;
    this.requestLegionsIfUnlocked(previousLevel);

    if (!isHomeOrWorldMap()) {
      GameEventManager.on(E.SCENE_CHANGE_COMPLETE, this, this.onSceneChanged);
      return false;
    }

    GameEventManager.on(E.SCENE_JUMP_ANIMATION_HIDE, this, this.play);
    GameEventManager.on(E.PLAYER_LV_UPDATE, this, this.onFurtherLevelUp);
    this.update();
    return true;
  }

  /** A further level-up while the window is open is added to the presented ones. */
  private onFurtherLevelUp(): void {
    this.requestLegionsIfUnlocked(this.presentedLevel);
    this.update();
  }

  /** Requests the list of legions when the player has reached the level at which he can join one. */
  private requestLegionsIfUnlocked(lastLevel: number): void {
    const levelForLegions = FunctionManage.inst.getOpenLV(FunctionManageIdx.LEGION);
    if (lastLevel < levelForLegions && CharData.lv >= levelForLegions) LegionLogic.sendGetLegionList();
  }

  /** Presents the waiting level-ups, or forgets them if the player has logged out. */
  private onSceneChanged(): void {
    GameEventManager.off(E.SCENE_CHANGE_COMPLETE, this, this.onSceneChanged);
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) this.lowestUnshownLevel = Infinity;
    else openPanel(PanelManageIdx.PLAYER_UPLEVEL, { lastPlayerLv: this.levelBefore });
  }

  /** Shows the old and the new level, the rewards of all new levels, and the next game feature to unlock. */
  private update(): void {
    const { lv: newLevel } = CharData;
    this.presentedLevel = newLevel;

    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_hero'), null, CharData.getHeadId);
    this.view.getChild('text_level_desL').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, this.levelBefore);
    this.view.getChild('text_level_desR').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, newLevel);

    this.rewards = this.rewardsUpTo(newLevel);
    this.rewardList.numItems = Math.min(this.rewards.length, MAX_REWARDS);

    this.nextFeatures = nextFeaturesAfter(newLevel);
    this.featureList.numItems = Math.min(this.nextFeatures.length, 1);
    this.play();
  }

  private rewardsUpTo(newLevel: number): string[] {
    const levelCount = Math.max(0, newLevel - this.levelBefore);
    const newLevels = Array.from({ length: levelCount }, (_, index) => this.levelBefore + 1 + index);
    return sumRewards(
      newLevels.map((level) => TemplateReader.getTemplateById(TemplateReader.USERLV, level)?.rewards ?? ''),
    );
  }

  /** Plays the opening animation: when the window opens, after a further level-up, and after a change of the scene. */
  private play(): void {
    const hasUpcoming = this.nextFeatures.length > 0;
    this.view.getChild('ani_flash').playOnce();
    this.view.setPage('c_function', hasUpcoming ? NextFeature.SHOWN : NextFeature.NONE);
    this.view.getTransition(hasUpcoming ? 'ani_active' : 'ani_active2').play();
  }

  /** Draws a reward of the form "kind:item:count". */
  private onRenderItem(index: number, row: UiObject): void {
    const [, id, count] = this.rewards[index].split(':');
    ComSlot.createEx(row as UiComponent, { itemID: Number(id), itemValue: Number(count), isClick: true });
    (row as UiComponent).setPage('nameShow', true);
  }

  private onRenderFunction(index: number, row: UiObject): void {
    const item = row as UiOf<'PlayerUplevel/PlayerUplevel_new.lst_function_item'>;
    const feature = this.nextFeatures[index];
    item.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(feature.icon);
    item.getChild('text_des').text = feature.name;
    item.getChild('text_lv').text = TemplateReader.getLanguageById2(FEATURE_OPENS_AT_TEXT, feature.lv);
  }

  // The window closes only when the player takes the rewards.

  override closeInterface(): void {}

  override closeInterfaceAndRestore(): void {}

  /** Lets the rewards fly to the lord's button, which leads to the bag, and closes the window. */
  private takeRewards(): void {
    const lord = MainUnderUI.inst.getBtn('Lord');
    if (lord?.onStage) ManageBasis.TweenEffect.ListItemMoveObj(this.rewardList, lord, null, null);
    this.closeSuccess();
  }

  override onHide(): void {
    super.onHide();
    this.rewardList.numItems = 0;
    this.rewards = [];
    this.lowestUnshownLevel = Infinity;
  }

  /** Shows what the new levels have unlocked: a city of the campaign, a tutorial lesson and game features. */
  override onHideSuccess(): void {
    super.onHideSuccess();
    if (SysGameConfig.GUIDE_ONGOING) {
      guideDone();
    } else {
      const lastLevel = this.levelBefore;
      if (ManageBasis.WorldMap.inst) ManageBasis.WorldMap.unLockCity();
      startLesson(lastLevel);
      presentFeatures(lastLevel);
    }
    GameEventManager.event(E.PLAYER_LV_PANEL_HIDE_SUCCESS);
  }
}

function isHomeOrWorldMap(): boolean {
  const scene = ManageBasis.SceneManage.CurrSceneID;
  return scene === SceneType.HOME || scene === SceneType.WMAP;
}
