import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { rewardTarget } from '../ui/widgets/flyRewards';
import type { WMapPeopleTributeData } from './WMapPeopleTributeData';

const CONGRATULATIONS_TEXT = 501001;
const FLIGHT_MS = 800;
/** Type of a reward that is a hero. */
const HERO_KIND = '4';

/** Window with the gifts of a city whose last campaign stage the player has just won. */
export class WMapPeopleTribute extends QF_Window<'WolrdMap/WMapPeopleTribute'> {
  private city = 0;
  /** If true, closing the window does not advance the tutorial. */
  private isNotice = false;
  private items: string[] = [];
  private readonly normalAlpha = this.MaskAlpha;

  constructor() {
    super('WolrdMap/WMapPeopleTribute');
    this.setMaskClick(false);
    this.view.getChild('lst_ShowItem').setRenderer(this, this.ShowRewards);
    this.view.getChild('btn_NextStep').onClick(this, this.NextStep);
  }

  /** Shows the gifts of a city. The window is reused, so it is made visible again after the last flight. */
  override onDisplay(record: WMapPeopleTributeData): boolean {
    super.onDisplay(record);
    this.view.visible = true;
    this.MaskAlpha = this.normalAlpha;
    this.city = record.city;
    // If set, closing the window does not advance the tutorial.
    this.isNotice = record.isNotice;
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.SceneJumpHide);
    this.upData();
    return true;
  }

  upData(): void {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, this.city);
    const { view } = this;
    view.getChild('text_Congratulations').text = ComFunConfig.getLanguageById(CONGRATULATIONS_TEXT, [city?.name ?? '']);
    this.items = splitList(city?.ext_rewards);
    view.getChild('lst_ShowItem').numItems = this.items.length;
    view.getChild('btn_NextStep').title = TemplateReader.getLanguageById(Text.CLAIM);
  }

  /** Draws a gift. A hero is shown without a number. */
  ShowRewards(index: number, slot: UiComponent): void {
    const gift = this.items[index];
    const isHero = gift.split(':')[0] === HERO_KIND;
    ComSlot.setComSlot(slot, gift, !isHero);
  }

  /** Hides the button for a moment, so that a late tap during the scene change does not close the window. */
  SceneJumpHide(): void {
    const button = this.view.getChild('btn_NextStep');
    button.visible = false;
    timer.once(FLIGHT_MS, this, this.showButton);
  }

  private showButton(): void {
    this.view.getChild('btn_NextStep').visible = true;
  }

  /** Lets the gifts fly to the player's bag, and then closes the window. */
  NextStep(): void {
    const isSceneChanging = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (isSceneChanging) return;
    const bag = rewardTarget();
    if (!bag) {
      this.closeInterface();
      return;
    }
    ManageBasis.TweenEffect.ListItemMoveObj(this.view.getChild('lst_ShowItem'), bag, this, null);
    this.view.visible = false;
    this.MaskAlpha = 0;
    timer.once(FLIGHT_MS, this, this.closeAfterFlight);
  }

  private closeAfterFlight(): void {
    this.view.visible = true;
    this.MaskAlpha = this.normalAlpha;
    this.closeInterface();
  }

  override closeInterface(): void {
    super.closeInterface();
    if (!this.isNotice && SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  }

  override onHide(): void {
    super.onHide();
    this.showButton();
    this.view.getChild('lst_ShowItem').numItems = 0;
    ManageBasis.PanelManage.dropHeldBack(PanelManageIdx.MAP_CITYHEROUI);
  }
}
