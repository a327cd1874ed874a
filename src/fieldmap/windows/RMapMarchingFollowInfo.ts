import { ButtonPage, pageOfMarch, pageOnMap, Protection, protectionOf } from './followButtons';
import { Text } from '../../core/texts';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { MarchingClass } from '../marches/MarchingClass';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { TeamMoveData } from '../marches/TeamMoveData';
import { TiledResouMap } from '../ground/TiledResouMap';
import { cellText, type MarchPanelData } from './marchPanel';
import { changeAmbush, changeProtection } from './marchCommands';

// When the player taps a march on a field map, the view follows it, and buttons with orders appear above it. Which
// buttons there are depends on whose march it is and what it is doing (`followButtons.ts`).
//
// `update` runs several times a second and shows the buttons for the present moment, and `anchor` keeps them above the
// march. A tap on a button or beside the buttons closes them by an animation (`hideCom`), and only then gives the
// order. Only `GoTarget` and `Attack` close them at once.

const AMBUSH_TEXT = 800110;
const END_AMBUSH_TEXT = 800111;
/** Map pixels between the feet of the hero and the lower edge of this window. */
const BUTTON_DISTANCE = { moving: 100, standing: 45 };
const BtnArr = [
  'btn_recall',
  'btn_accelerate',
  'btn_detailed',
  'btn_protection',
  'btn_Ambush',
  'btn_target',
  'btn_search',
  'btn_attack',
  'btn_plunder',
] as const;

/** Buttons above the march that the view follows. */
export class RMapMarchingFollowInfo extends QF_Window<'Resource/RMapMarchingFollow'> {
  /** Key of the march. */
  HeroUIdsStr = '';
  /** Whether the closing animation is running. */
  private CloseIng = false;

  constructor() {
    super('Resource/RMapMarchingFollow', { autoCenter: false, maskAlpha: 0 });
    this.removeMask();
    const commands = {
      btn_recall: this.RecallCall,
      btn_accelerate: this.AccelerateCall,
      btn_detailed: this.DetailedCall,
      btn_protection: this.ProtectionCall,
      btn_Ambush: this.Ambush,
      btn_target: this.GoTarget,
      btn_search: this.GoSearch,
      btn_attack: this.Attack,
      btn_plunder: this.Attack,
    };
    for (const name of BtnArr) this.view.getChild(name).onClick(this, commands[name]);
  }

  private get march(): MarchingClass | null {
    return ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
  }

  /** Opens the buttons, unless the march is fighting or gathering. */
  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    const { march } = this;
    const hasButtons = !!march && pageOfMarch(march) !== ButtonPage.NONE;
    if (!hasButtons) return false;
    this.update();
    timer.loop(100, this, this.update);
    timer.frameLoop(1, this, this.anchor);
    stage.on('down', this, this.onPress);
    this.view.getTransition('show').play();
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { march } = this;
    if (march?.IsMy()) ResouMapData.CurrTeamUid = march.groupUid || march.heroUIdsStr;
  }

  /** Shows the buttons for what the march is doing now. Closes them if it is gone or another window covers the map. */
  private update(): void {
    const { march, view } = this;
    const buttons = march ? pageOfMarch(march) : ButtonPage.NONE;
    if (!march || buttons === ButtonPage.NONE || this.isCovered) {
      this.closeInterface();
      return;
    }
    view.setPage('c_Show', pageOnMap(buttons));
    view.getChild('text_status').text = ResouMapData.getMarchingStatusText(march);
    const followed = march.followHeroUidStr ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
    view.getChild('btn_target').title = followed?.playerName ?? cellText(march.aimsData.point);

    const protection = protectionOf(march);
    const isByBanner = protection === Protection.BANNER;
    view.setPage('status_protect', protection);
    view.getChild('btn_protection').title = TemplateReader.getLanguageById(
      isByBanner ? Text.MARCH_PROTECTION_END : Text.MARCH_PROTECT,
    );
    if (isByBanner)
      view.getChild('text_protectionTime').text = TimeUtil.numberToTime(march.protectiveTime - CharData.time);

    // A defeated march, and the one that carries the grail, cannot lie in ambush.
    const ambushButton = view.getChild('btn_Ambush');
    const canAmbush = march.HpPer > 0 && !march.holyGrailId;
    ambushButton.visible = !march.IsMy() || canAmbush;
    const isInAmbush = march.status === MarchStatus.AMBUSHES;
    ambushButton.title = TemplateReader.getLanguageById(isInAmbush ? END_AMBUSH_TEXT : AMBUSH_TEXT);
  }

  /**
   * Whether another window covers the map. Not checked before this window is on the screen (`parent`), because the
   * window that has opened it may still be closing.
   */
  private get isCovered(): boolean {
    const { PanelManage } = ManageBasis;
    return (
      !!this.parent && !PanelManage.IsPanelShow(PanelManageIdx.RMAP_MARCHING_PANEL) && PanelManage.IsNoMainUIShow()
    );
  }

  /** Keeps the buttons above the march. */
  private anchor(): void {
    const { march } = this;
    const map = ResouMapData.TiledResInt;
    if (!march || !map) return;
    const corner = map.globalToMapLocal(0, 0);
    const rightCorner = map.globalToMapLocal(stage.width, 0);
    // Pixels of the screen for each pixel of the map.
    const zoom = stage.width / (rightCorner.x - corner.x);
    const { x, y } = march.CurrPos;
    const isStanding =
      march.status === MarchStatus.STATIONED || (march.IsMy() && march.status === MarchStatus.AMBUSHES);
    const gap = isStanding ? BUTTON_DISTANCE.standing : BUTTON_DISTANCE.moving;
    this.view.setXY((x - corner.x) * zoom, (y - corner.y - gap) * zoom);
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0.5, 1, true);
    this.anchor();
  }

  /** Closes the buttons when the player presses anywhere else. */
  private onPress({ stageX, stageY }: PointerInfo): void {
    const isOnButton = BtnArr.some((name) => {
      const button = this.view.getChild(name);
      const { x, y } = button.stageToLocal(stageX, stageY);
      return button.effectivelyVisible && x >= 0 && y >= 0 && x <= button.width && y <= button.height;
    });
    if (!isOnButton) this.hideCom();
  }

  /**
   * Plays the opening animation in reverse, closes the window, and then runs the command of the pressed button. If the
   * player has pressed beside the buttons, there is no command. If this march is his own, his next order on the map is then
   * for this team.
   */
  private hideCom(command?: () => void): void {
    if (this.CloseIng) return;
    this.CloseIng = true;
    const isForThisTeam = !command && !!this.march?.IsMy();
    ResouMapLogic.TappedTeam = isForThisTeam ? ResouMapData.CurrTeamUid : 0;
    stage.off('down', this, this.onPress);
    this.view.getTransition('show').playReverse(
      Callback.of(this, () => {
        this.closeInterface();
        command?.();
      }),
    );
  }

  override onHide(): void {
    super.onHide();
    this.CloseIng = false;
  }

  RecallCall(): void {
    this.hideCom(() => ResouMapLogic.sendTreasureRecallMarch(this.HeroUIdsStr));
  }

  AccelerateCall(): void {
    this.hideCom(() => openPanel(PanelManageIdx.RMAP_MARCHING_ACCELERATE, { heroUIdsStr: this.HeroUIdsStr }));
  }

  DetailedCall(): void {
    this.hideCom(() => openPanel(PanelManageIdx.RMAP_MATCHING_INFO, { heroUIdsStr: this.HeroUIdsStr }));
  }

  ProtectionCall(): void {
    const { march } = this;
    this.hideCom(() => march && changeProtection(march));
  }

  Ambush(): void {
    const { march } = this;
    this.hideCom(() => march && changeAmbush(march));
  }

  /** Shows the march that this march follows, or the cell to which it goes. */
  GoTarget(): void {
    const { march } = this;
    this.closeInterface();
    if (!march) return;
    if (march.followHeroUidStr) {
      TiledResouMap.MapJumpToMarching(march.followHeroUidStr);
      return;
    }
    const { x, y } = march.aimsData.point;
    const shown = ResouMapData.TiledResInt?.CurrScreenRect;
    const isInView =
      !!shown && x >= shown.x && y >= shown.y && x <= shown.x + shown.width && y <= shown.y + shown.height;
    // The view glides to a target that is already visible and jumps to a distant one.
    TiledResouMap.MapJumpToCoordinatePoint(x, y, isInView);
  }

  GoSearch(): void {
    this.hideCom(() => openPanel(PanelManageIdx.RMAP_SHOW_EXPLORE, { heroUIdsStr: this.HeroUIdsStr }));
  }

  /** Sends the selected team to attack this march. */
  Attack(): void {
    this.closeInterface();
    ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsHeroUidStr: this.HeroUIdsStr }));
  }

  override closeInterface(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO);
  }
}
