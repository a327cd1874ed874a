import { Container } from 'pixi.js';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { listen, type PointerInfo } from '../../engine/Input';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Point } from '../grid';
import { MarchingClass } from './MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { MarchKind, MarchStatus } from '../rules';
import { isInFog, TeamDrag } from '../taps/TeamDrag';
import { TeamMoveData } from './TeamMoveData';
import { TeamFigures } from './TeamFigures';
import { TeamLabels } from './TeamLabels';

// A march on a field map: its figures, its labels, and taps on it. `RMap_TeamLayer` calls `setTeamData` when the march comes
// into view or has changed, and `ShowMoveUpData` in each frame. When the march has left the view, `HideMoveUpData` frees
// this object for another march.

/** Game frames per animation frame. */
const FRAMES_PER_PICTURE = 4;
/** Frames between two updates of the labels. */
const FRAMES_PER_LABEL_UPDATE = 12;
/** Opacity that an enemy march loses per frame when it hides. */
const FADE_PER_FRAME = 0.02;

/** A march on the map. The object is reused for other marches. */
export class RMap_TeamObj {
  /** The march that this object shows, or has shown last. */
  MarchDartData!: MarchingClass;
  private readonly people = new TeamFigures();
  private readonly labels: TeamLabels;
  private readonly drag = new TeamDrag(this);
  /** Frame counter that chooses the picture of the animation, and when the labels are updated. */
  private frame = Math.floor(Math.random() * FRAMES_PER_LABEL_UPDATE);

  /** `ground`: layer below the figures of all marches. */
  constructor(ground: UiComponent) {
    this.labels = new TeamLabels(ground);
    for (const target of [this.figures, this.labels.tent.node]) {
      listen(target, 'click', this, this.ClickCall);
      listen(target, 'down', this.drag, this.drag.mouseDown);
    }
  }

  /** All pictures of the march except its labels. */
  get figures(): Container {
    return this.people.node;
  }

  get HeroUIdsStr(): string {
    return this.MarchDartData.heroUIdsStr;
  }

  /** Shows a march, or updates its figures and labels after the march has changed. */
  setTeamData(march: MarchingClass): void {
    this.MarchDartData = march;
    this.people.setMarch(march);
    this.labels.setMarch(march);
    // The labels may still show another march, because this object is reused: update them in the next frame.
    this.frame = FRAMES_PER_LABEL_UPDATE - 1;
  }

  /** Called in each frame: moves the hero, the soldiers and the labels to their current positions. */
  ShowMoveUpData(now: number, soldiers: readonly { agent: Point }[], isFollowed: boolean, isAimedAt: boolean): void {
    const { MarchDartData: march, figures, people, labels } = this;
    // An enemy march that goes into hiding while it is in view fades out. If it was out of view, it is invisible at once.
    const fadingAlpha = figures.visible ? Math.max(0, figures.alpha - FADE_PER_FRAME) : 0;
    const alpha = march.isUnseen() ? fadingAlpha : 1;
    figures.alpha = alpha;
    figures.visible = alpha > 0;
    figures.position.set(march.CurrPos.x, march.CurrPos.y);
    labels.place(march.CurrPos, alpha);

    // A march that moves looks at its target, and one that fights at its opponent.
    const isFighting = march.getMarchIsAtk();
    if (isFighting || march.getMarchIsOperational()) {
      const opponent = isFighting ? ResouMapData.getMarchingDataByUid(march.attackHeroUidStr) : null;
      march.turnTo(opponent?.CurrPos ?? march.EndPos);
    }
    const picture = Math.floor(this.frame++ / FRAMES_PER_PICTURE);
    people.move(march, now, soldiers, picture);
    if (this.frame % FRAMES_PER_LABEL_UPDATE === 0) labels.update(now, isFollowed, isAimedAt, people.height);
  }

  /** The march has left the view. This object can now show another one. */
  HideMoveUpData(): void {
    this.people.hide();
    this.labels.hide();
  }

  /** Shows or hides the name. `RMap_TeamLayer` hides names that would cover each other. */
  showName(isShown: boolean): void {
    this.labels.showName(isShown);
  }

  /** Shows the next tip above the player's own stationary team. */
  showNextTip(): void {
    this.labels.ShowHelp(true);
  }

  /** The player taps the march. Taps are ignored while the window of a cell is open, and on marches in the fog. */
  private ClickCall(info: PointerInfo): void {
    info.stop();
    const march = this.MarchDartData;
    const isCellWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO);
    if (isCellWindowOpen || isInFog(march)) return;
    const isEnemy = !march.IsSameLegionOrMy();
    const isKingWar = !!march.MapType;
    const isOnCell = march.status === MarchStatus.COLLECTS || march.status === MarchStatus.STATIONED;
    const isBoss = march.marchingType === MarchKind.BOSS;
    if (isEnemy && isKingWar) {
      // Sends the selected team against the enemy.
      ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsHeroUidStr: march.heroUIdsStr }));
    } else if (isEnemy && isOnCell && !isBoss) {
      // Opens the window of the enemy's cell, in which the player can order an attack.
      const { x: aimsX, y: aimsY } = march.aimsData.point;
      ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsX, aimsY }));
    } else this.ShowTeamInfo();
  }

  /**
   * Shows the march after a tap: the view follows a moving march, and the window of a stationary march opens. On the
   * treasure map, a stationary march of another player has no window: the window of its cell opens instead.
   */
  ShowTeamInfo(): void {
    const march = this.MarchDartData;
    const { heroUIdsStr } = march;
    const isStill = march.status === MarchStatus.STATIONED || march.status === MarchStatus.AMBUSHES;
    if (!isStill) {
      ResouMapData.TiledResInt?.MapMarchingJump(heroUIdsStr);
      return;
    }
    const isKingWar = !!march.MapType;
    const hasWindow = isKingWar || march.IsMy() || march.marchingType === MarchKind.BOSS;
    if (!hasWindow) {
      ResouMapLogic.sendGetSpaceInfo(march.aimsData.point);
      return;
    }
    openPanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, { heroUIdsStr });
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  dispose(): void {
    this.drag.deleteTeamDrag();
    this.people.dispose();
    this.labels.dispose();
  }
}
