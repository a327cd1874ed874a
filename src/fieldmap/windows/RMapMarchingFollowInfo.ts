import { Text, type TextId } from '../../core/texts';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type MarchingClass, MarchStatus } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { MarchKind } from '../rules';
import { TeamMoveData } from '../TeamMoveData';
import { TiledResouMap } from '../TiledResouMap';
import { cellText, changeProtection, type MarchPanelData } from './marchPanel';

const AMBUSH_TEXT = 800110;
const END_AMBUSH_TEXT = 800111;
const PROTECT_TEXT = Text.MARCH_PROTECT;
const END_PROTECTION_TEXT = Text.MARCH_PROTECTION_END;
const TRUCE_TEXT = Text.TRUCE_HOLDS;
const PEACEFUL_AREA_TEXT = Text.PEACEFUL_START_AREA;
const GIVES_UP_PROTECTION_TEXT = 800094;
/** Map pixels between a march and its buttons. A stationary march is only an icon, so its buttons are closer. */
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
/** Pages of the controller `c_Show` on the treasure map: the buttons for a march. */
enum ButtonPage {
  NONE = -1,
  MOVING = 0,
  RETURNING = 1,
  DEFEATED = 2,
  STANDING = 3,
  ENEMY = 7,
  ALLY = 8,
  FOREIGN_CART = 9,
  OWN_CART = 10,
  BOSS = 11,
}
/** Pages of `c_Show` in the king war, by the page for the treasure map. */
const KING_WAR_PAGES: Partial<Record<ButtonPage, number>> = {
  [ButtonPage.MOVING]: 4,
  [ButtonPage.RETURNING]: 5,
  [ButtonPage.DEFEATED]: 6,
  [ButtonPage.STANDING]: 6,
  [ButtonPage.ENEMY]: 7,
  [ButtonPage.ALLY]: 8,
};

function pageOfMarch(march: MarchingClass): ButtonPage {
  if (march.marchingType === MarchKind.BOSS) return ButtonPage.BOSS;
  if (march.marchingType === MarchKind.ESCORT) return march.IsMy() ? ButtonPage.OWN_CART : ButtonPage.FOREIGN_CART;
  const moves = march.getMarchIsOperational();
  const stands = march.status === MarchStatus.STATIONED || march.status === MarchStatus.AMBUSHES;
  if (!moves && !stands) return ButtonPage.NONE;
  if (!march.IsMy()) return march.IsSameLegion() ? ButtonPage.ALLY : ButtonPage.ENEMY;
  if (stands) return ButtonPage.STANDING;
  if (march.HpPer <= 0) return ButtonPage.DEFEATED;
  return march.status === MarchStatus.MOVES ? ButtonPage.MOVING : ButtonPage.RETURNING;
}

/** Buttons above the march that the view follows. */
export class RMapMarchingFollowInfo extends QF_Window<'Resource/RMapMarchingFollow'> {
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

  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    const { march } = this;
    if (!march || pageOfMarch(march) === ButtonPage.NONE) return false;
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

  private update(): void {
    const { march, view } = this;
    const { PanelManage } = ManageBasis;
    const page = march ? pageOfMarch(march) : ButtonPage.NONE;
    // Whether another window covers the map. Not checked before this window is on the screen (`parent`), because the
    // window that has opened it may still be closing.
    const isCovered =
      !!this.parent && !PanelManage.IsPanelShow(PanelManageIdx.RMAP_MARCHING_PANEL) && PanelManage.IsNoMainUIShow();
    if (!march || page === ButtonPage.NONE || isCovered) {
      this.closeInterface();
      return;
    }
    view.setPage('c_Show', ResouMapData.TiledResInt?.MapType ? (KING_WAR_PAGES[page] ?? 0) : page);
    view.getChild('text_status').text = ResouMapData.getMarchingStatusText(march);
    const followed = march.followHeroUidStr ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
    view.getChild('btn_target').title = followed?.playerName ?? cellText(march.aimsData.point);
    const text = (id: TextId) => TemplateReader.getLanguageById(id);
    const byTarget = march.aimsData.ResTM?.protect === 1;
    const isSafe = !byTarget && march.IsProtectiveTime();
    view.setPage('status_protect', byTarget ? 2 : isSafe ? 1 : 0);
    view.getChild('btn_protection').title = text(isSafe ? END_PROTECTION_TEXT : PROTECT_TEXT);
    // Defeated marches and the march that carries the grail cannot lie in ambush.
    view.getChild('btn_Ambush').visible = !march.IsMy() || (march.HpPer > 0 && !march.holyGrailId);
    view.getChild('btn_Ambush').title = text(march.status === MarchStatus.AMBUSHES ? END_AMBUSH_TEXT : AMBUSH_TEXT);
    if (isSafe) view.getChild('text_protectionTime').text = TimeUtil.numberToTime(march.protectiveTime - CharData.time);
  }

  /** Keeps the buttons above the march. */
  private anchor(): void {
    const { march } = this;
    const map = ResouMapData.TiledResInt;
    if (!march || !map) return;
    const corner = map.globalToMapLocal(0, 0);
    const across = map.globalToMapLocal(stage.width, 0);
    const zoom = stage.width / (across.x - corner.x);
    const { x, y } = march.CurrPos;
    const isStill = march.status === MarchStatus.STATIONED || (march.IsMy() && march.status === MarchStatus.AMBUSHES);
    const above = isStill ? BUTTON_DISTANCE.standing : BUTTON_DISTANCE.moving;
    this.view.setXY((x - corner.x) * zoom, (y - corner.y - above) * zoom);
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0.5, 1, true);
    this.anchor();
  }

  private onPress({ stageX, stageY }: PointerInfo): void {
    const isOnButton = BtnArr.some((name) => {
      const button = this.view.getChild(name);
      const { x, y } = button.stageToLocal(stageX, stageY);
      return button.effectivelyVisible && x >= 0 && y >= 0 && x <= button.width && y <= button.height;
    });
    if (!isOnButton) this.hideCom();
  }

  /** Plays the opening animation in reverse, closes the window, and then runs the command. */
  private hideCom(command?: () => void): void {
    if (this.CloseIng) return;
    this.CloseIng = true;
    ResouMapLogic.TappedTeam = !command && this.march?.IsMy() ? ResouMapData.CurrTeamUid : 0;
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
    this.hideCom(() => march && this.changeAmbush(march));
  }

  private changeAmbush(march: MarchingClass): void {
    const { x, y } = march.aimsData.point;
    const startAmbush = () => ResouMapLogic.sendAmbush(march.heroUIdsStr);
    if (CrossServerLogic.inst.IsCrossTruce()) prompt(TRUCE_TEXT);
    else if (march.status === MarchStatus.AMBUSHES) ResouMapLogic.sendRemoveAmbush(march.heroUIdsStr);
    else if (ResouMapData.JudgePosIsArea(x, y)?.pvp === 0) prompt(PEACEFUL_AREA_TEXT);
    else if (!march.IsProtectiveTime()) startAmbush();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById(GIVES_UP_PROTECTION_TEXT),
        okHandler: Callback.of(null, startAmbush),
      });
  }

  GoTarget(): void {
    const { march } = this;
    this.closeInterface();
    if (!march) return;
    if (march.followHeroUidStr) {
      TiledResouMap.MapJumpToMarching(march.followHeroUidStr);
      return;
    }
    // The view glides to a target nearby and jumps to a distant one.
    const { x, y } = march.aimsData.point;
    const shown = ResouMapData.TiledResInt?.CurrScreenRect;
    const isNear = !!shown && x >= shown.x && y >= shown.y && x <= shown.x + shown.width && y <= shown.y + shown.height;
    TiledResouMap.MapJumpToCoordinatePoint(x, y, isNear);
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
