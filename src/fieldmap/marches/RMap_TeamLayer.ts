import { ColorMatrixFilter, Container } from 'pixi.js';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { Proto } from '../../proto/Proto';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { BossEffects } from '../elements/BossEffects';
import { Crowd } from './Crowd';
import { sortByDepth } from './Figure';
import type { Rect } from '../grid';
import { MarchingClass } from './MarchingClass';
import { RMap_TeamObj } from './RMap_TeamObj';
import { RMap_TeamRouteLayer } from './RMap_TeamRouteLayer';
import { ResouMapData } from '../ResouMapData';
import { TeamNotices } from './TeamNotices';
import { MarchView } from '../windows/MarchView';
import { updateDrawnRoute } from './drawnRoutes';

// Draws the marches of a field map. A march is a team of heroes on the map. Its key (`heroUIdsStr`) consists of the
// uids of its heroes and the kind of the march (`MarchKind`), for example "101,102,103,0,0,0,0".
//
// The map calls `MapTimeUpLoop` in each frame. It finds the marches in view, gives figures to new ones, takes them from
// marches that have left the view, and moves everything: soldiers, heroes, names and routes. When the data of a march
// has changed, the map calls `MapMarchingUpData`, and the next frame draws this march again.

/** Marches whose figures are created in one frame. Creating a whole crowd at once would halt the game. */
const MAX_NEW_TEAMS_PER_FRAME = 4;
const TIP_SECONDS_SETTING = 801041;
/** Values of `ShowMarchingType` (what the window of a march shows) for which the march is also marked on the map. */
const MARKED_VIEWS = [MarchView.OWN, MarchView.FOREIGN_CART];
/** Space that a name needs, in map pixels. */
const NAME_SIZE = { width: 240, height: 70 };
/**
 * Pulsing glow of marches that the player's teams follow. `frames`: frames in half a pulse. `least`, `most`:
 * brightness.
 */
const GLOW = { frames: 59, least: 1.1, most: 1.65 };

/** Layer with all marches in view, their routes and notices. */
export class RMap_TeamLayer extends ComponentBasis {
  /** The marches that are drawn, by key (the uids of the march's heroes). */
  readonly MarchingTeamArr = new Map<string, RMap_TeamObj>();
  readonly TeamRouteLayer = this.addChild(new RMap_TeamRouteLayer());
  /** Tents of stationary marches and rings around the marches, below all figures. */
  private readonly TeamUILayer = this.addChild(new UiComponent());
  private readonly figures = new Container({ sortableChildren: true });
  /** Figures of marches that have left the view. New marches get them. */
  private readonly spare: RMap_TeamObj[] = [];
  private readonly crowd = new Crowd();
  private readonly notices: TeamNotices;
  private readonly bossEffects: BossEffects;
  private readonly glow = new ColorMatrixFilter();
  /** Number of frames since the map was opened. The glow pulses with it. */
  private CurrGlowFilterIdx = 0;
  /** Keys of the marches whose data has changed since they were drawn. */
  private readonly changed = new Set<string>();

  constructor(floating: ComponentBasis) {
    super();
    // Marches have a separate render group, so that the ground is not rendered again whenever a march moves.
    this.node.enableRenderGroup();
    this.node.addChild(this.figures);
    this.notices = new TeamNotices(floating);
    this.bossEffects = new BossEffects(floating);
    if (!MarchingClass.ArmyAimsPosArr.length) MarchingClass.ArmyAimsPosArr = placesOfSoldiers();
    const { PLAYER_CHANGE_HIDE_FRAME, CHANGE_EASY_MODEL, PLAYERGROUPS_UPDATE } = GameEventType;
    for (const event of [PLAYER_CHANGE_HIDE_FRAME, CHANGE_EASY_MODEL, PLAYERGROUPS_UPDATE])
      GameEventManager.on(event, this, this.FrameUpData);
    GameEventManager.onMsg(Proto.API.ProtoServer_SetSystemConfigurationReq, this, this.TeamHelpUpData);
    timer.loop(1000 * numberSetting(TIP_SECONDS_SETTING), this, this.TeamHelpUpData);
  }

  /** Called when a march has changed or has been removed. */
  MapMarchingUpData(heroUids: string): void {
    this.TeamRouteLayer.MapMarchingUpData();
    this.changed.add(heroUids);
  }

  /** Moves all marches to their positions at the time `now`. Returns the marches in view. */
  MapTimeUpLoop(now: number, rect: Rect): MarchingClass[] {
    ResouMapData.CurrTeamShowRect = rect;
    const ShowMarchingTeam = this.showMarchesIn(rect, now);
    this.releaseMarchesOutOfView();
    this.crowd.moveSoldiers(ShowMarchingTeam);
    this.highlightPursued();

    // The march that the view follows and the player's target get marks.
    const followedKey = shownPanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO)?.HeroUIdsStr ?? '';
    const targetKey = this.targetKey();
    for (const march of ShowMarchingTeam) {
      const key = march.heroUIdsStr;
      const soldiers = this.crowd.placesOf(march);
      this.MarchingTeamArr.get(key)!.ShowMoveUpData(now, soldiers, key === followedKey, key === targetKey);
    }
    sortByDepth(this.figures);

    this.spreadNames(ShowMarchingTeam);
    this.TeamRouteLayer.MapTimeUpLoop(now, rect);
    return ShowMarchingTeam;
  }

  /** Creates the figures of marches that have come into view, updates changed ones, and returns all marches in view. */
  private showMarchesIn(rect: Rect, now: number): MarchingClass[] {
    const marchesInView: MarchingClass[] = [];
    let newTeams = 0;
    for (const march of ResouMapData.getMarchingData().values()) {
      updateDrawnRoute(march);
      // Moves the march to where it is now, and sets `IsShow`: whether it is in view.
      march.setShowRect(rect, now);
      // In the tutorial, only the player's own marches are shown.
      if (SysGameConfig.GUIDE_ONGOING && !march.IsMy()) march.IsShow = false;
      if (!march.IsShow) continue;

      const existingTeam = this.MarchingTeamArr.get(march.heroUIdsStr);
      if (!existingTeam) newTeams++;
      const mustWaitForNextFrame = !existingTeam && newTeams > MAX_NEW_TEAMS_PER_FRAME;
      if (mustWaitForNextFrame) continue;
      marchesInView.push(march);
      const mustDraw = existingTeam?.MarchDartData !== march || this.changed.has(march.heroUIdsStr);
      if (!mustDraw) continue;
      // A march that has come into view gets the figures of one that has left it, or new ones.
      const team = existingTeam ?? this.spare.pop() ?? new RMap_TeamObj(this.TeamUILayer);
      this.MarchingTeamArr.set(march.heroUIdsStr, team);
      if (team.figures.parent !== this.figures) this.figures.addChild(team.figures);
      team.setTeamData(march);
      // Turns the formation of the soldiers to the direction of the march.
      march.ArmyPosSpin();
    }
    this.changed.clear();
    return marchesInView;
  }

  /** Keeps the figures of marches that have left the view or ended for other marches. */
  private releaseMarchesOutOfView(): void {
    const marches = ResouMapData.getMarchingData();
    for (const [key, team] of this.MarchingTeamArr) {
      if (marches.get(key)?.IsShow) continue;
      team.HideMoveUpData();
      this.MarchingTeamArr.delete(key);
      this.spare.push(team);
    }
  }

  /** Marks the marches that the player's teams follow by a pulsing glow. */
  private highlightPursued(): void {
    const pursuedKeys = new Set(ResouMapData.getMyOwnMarchingData().map(({ followHeroUidStr }) => followHeroUidStr));
    const frameOfPulse = this.CurrGlowFilterIdx++ % (2 * GLOW.frames);
    // Goes from 1 to 0 and back.
    const strength = Math.abs(frameOfPulse - GLOW.frames) / GLOW.frames;
    this.glow.brightness(GLOW.least + (GLOW.most - GLOW.least) * strength, false);
    for (const [key, { figures }] of this.MarchingTeamArr) {
      const isPursued = pursuedKeys.has(key);
      const isGlowing = !!figures.filters?.length;
      if (isPursued !== isGlowing) figures.filters = isPursued ? [this.glow] : null;
    }
  }

  /** Key of the march that a dragged team would attack, or whose window is open. */
  private targetKey(): string {
    const marchWindow = shownPanel(PanelManageIdx.RMAP_MATCHING_INFO);
    const isMarked = !!marchWindow && MARKED_VIEWS.includes(marchWindow.ShowMarchingType);
    return isMarked ? marchWindow.HeroUIdsStr : this.TeamRouteLayer.order.AtkHeroUids;
  }

  /**
   * Hides names that would cover the name of another march or of a start area. Names of the player's own teams are
   * always shown. Hidden marches are ignored: otherwise a missing name would reveal a hidden march nearby.
   */
  private spreadNames(marches: MarchingClass[]): void {
    const namePositions = [...ResouMapData.getBirthStatus().values()].map(({ pixelPoint }) => pixelPoint);
    const ownFirst = (a: MarchingClass, b: MarchingClass) => Number(b.IsMy()) - Number(a.IsMy());
    const visibleMarches = marches.filter((march) => !march.isUnseen()).sort(ownFirst);
    for (const march of visibleMarches) {
      const { x, y } = march.CurrPos;
      const hasRoom = namePositions.every(
        (other) => Math.abs(other.x - x) > NAME_SIZE.width || Math.abs(other.y - y) > NAME_SIZE.height,
      );
      const isNamed = march.IsMy() || hasRoom;
      this.MarchingTeamArr.get(march.heroUIdsStr)!.showName(isNamed);
      if (isNamed) namePositions.push(march.CurrPos);
    }
  }

  /** Shows the next tip above each of the player's stationary teams. */
  TeamHelpUpData(): void {
    for (const team of this.MarchingTeamArr.values()) team.showNextTip();
  }

  /** Draws all marches again after a setting for their looks or a troop group of the player has changed. */
  FrameUpData(): void {
    for (const team of this.MarchingTeamArr.values()) team.setTeamData(team.MarchDartData);
  }

  override onDestroy(): void {
    super.onDestroy();
    this.notices.dispose();
    this.bossEffects.dispose();
    for (const team of [...this.MarchingTeamArr.values(), ...this.spare]) team.dispose();
    this.MarchingTeamArr.clear();
    this.TeamRouteLayer.dispose();
  }
}

function shownPanel<I extends PanelManageIdx>(id: I) {
  const { PanelManage } = ManageBasis;
  return PanelManage.IsPanelShow(id) ? PanelManage.getPanelById(id) : null;
}

/** Positions of the soldiers around a hero who looks to the right. */
function placesOfSoldiers(): { x: number; y: number }[] {
  const places = UiPackage.create('Resource', 'MarchingTeamArmyPos') as ComponentBasis;
  const list = Array.from({ length: MarchingClass.ARMY_NUM_MAX }, (_, i) => {
    const { x, y } = places.getChild(`g_army${i}`);
    return { x, y };
  });
  places.dispose();
  return list;
}
