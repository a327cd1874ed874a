import { ColorMatrixFilter, Container } from 'pixi.js';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';
import { UiPackage } from '../engine/ui/UiPackage';
import { Proto } from '../proto/Proto';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { Crowd } from './Crowd';
import { keepOrder } from './Figure';
import type { Rect } from './grid';
import { MarchingClass } from './MarchingClass';
import { RMap_TeamObj } from './RMap_TeamObj';
import { RMap_TeamRouteLayer } from './RMap_TeamRouteLayer';
import { ResouMapData } from './ResouMapData';
import { MarchKind } from './rules';
import { TeamNotices } from './TeamNotices';
import { distanceBetween } from './ways';

/** Marches that get their figures in one frame, so that a crowd coming into view does not halt the game. */
const AT_ONCE = 4;
const TIP_LASTS = 801041;
/** Pages of the window of a march that mark it: the player's own, and carts of others. */
const MARKED = [0, 3];
/** The room that a name takes. */
const NAME = { width: 150, height: 60 };
/** Frames in which a march that one of the player's follows lights up, and how much brighter it gets. */
const GLOW = { frames: 59, least: 1.1, most: 1.65 };

/** All marches in view, their ways, and what happens to them. */
export class RMap_TeamLayer extends ComponentBasis {
  /** What shows the marches in view, by key. */
  readonly MarchingTeamArr = new Map<string, RMap_TeamObj>();
  readonly TeamRouteLayer = this.addChild(new RMap_TeamRouteLayer());
  private readonly figures = new Container({ sortableChildren: true });
  private readonly spare: RMap_TeamObj[] = [];
  private readonly crowd = new Crowd();
  private readonly notices: TeamNotices;
  private readonly glow = new ColorMatrixFilter();
  private CurrGlowFilterIdx = 0;
  /** Marches whose data is newer than what shows them. */
  private readonly changed = new Set<string>();

  constructor(floating: ComponentBasis) {
    super();
    // What moves is drawn apart, so that the land is not put together anew.
    this.node.enableRenderGroup();
    this.node.addChild(this.figures);
    this.notices = new TeamNotices(floating);
    if (!MarchingClass.ArmyAimsPosArr.length) MarchingClass.ArmyAimsPosArr = placesOfSoldiers();
    const { PLAYER_CHANGE_HIDE_FRAME, CHANGE_EASY_MODEL, PLAYERGROUPS_UPDATE } = GameEventType;
    for (const event of [PLAYER_CHANGE_HIDE_FRAME, CHANGE_EASY_MODEL, PLAYERGROUPS_UPDATE])
      GameEventManager.on(event, this, this.FrameUpData);
    GameEventManager.onMsg(Proto.API.ProtoServer_SetSystemConfigurationReq, this, this.TeamHelpUpData);
    timer.loop(1000 * numberSetting(TIP_LASTS), this, this.TeamHelpUpData);
  }

  /** A march has changed, or is gone. */
  MapMarchingUpData(heroUids: string): void {
    this.TeamRouteLayer.MapMarchingUpData();
    this.changed.add(heroUids);
  }

  /** Places everything for this moment; answers the marches in view. */
  MapTimeUpLoop(now: number, rect: Rect): MarchingClass[] {
    ResouMapData.CurrTeamShowRect = rect;
    const marches = ResouMapData.getMarchingData();
    const ShowMarchingTeam: MarchingClass[] = [];
    let created = 0;
    for (const march of marches.values()) {
      if (march.followHeroUidStr) follow(march);
      else march.marchRoute = 0;
      march.setShowRect(rect, now);
      if (SysGameConfig.GUIDE_ONGOING && !march.IsMy()) march.IsShow = false;
      if (!march.IsShow) continue;
      const known = this.MarchingTeamArr.get(march.heroUIdsStr);
      if (!known && created++ >= AT_ONCE) continue;
      if (!known || known.MarchDartData !== march || this.changed.has(march.heroUIdsStr)) this.show(march, known);
      ShowMarchingTeam.push(march);
    }
    this.changed.clear();
    for (const [key, team] of this.MarchingTeamArr) if (!marches.get(key)?.IsShow) this.release(key, team);
    this.crowd.step(ShowMarchingTeam);
    const aim = this.aimedAt();
    const followed = this.followed();
    this.showPrey();
    for (const march of ShowMarchingTeam) {
      const key = march.heroUIdsStr;
      this.MarchingTeamArr.get(key)!.ShowMoveUpData(now, this.crowd.placesOf(march), key === followed, key === aim);
    }
    keepOrder(this.figures);
    this.spreadNames(ShowMarchingTeam);
    this.TeamRouteLayer.MapTimeUpLoop(now, rect);
    return ShowMarchingTeam;
  }

  /**
   * No name covers another, nor that of a start area; those of the player's teams always show. Whoever hides takes no
   * room: a name left out would give him away.
   */
  private spreadNames(marches: MarchingClass[]): void {
    const named = [...ResouMapData.getBirthStatus().values()].map(({ pixelPoint }) => pixelPoint);
    for (const march of marches.filter((one) => !one.isUnseen()).sort((a, b) => Number(b.IsMy()) - Number(a.IsMy()))) {
      const { x, y } = march.CurrPos;
      const isFree =
        march.IsMy() ||
        named.every((other) => Math.abs(other.x - x) > NAME.width || Math.abs(other.y - y) > NAME.height);
      this.MarchingTeamArr.get(march.heroUIdsStr)!.showName(isFree);
      if (isFree) named.push(march.CurrPos);
    }
  }

  private show(march: MarchingClass, known?: RMap_TeamObj): void {
    const team = known ?? this.spare.pop() ?? new RMap_TeamObj();
    this.MarchingTeamArr.set(march.heroUIdsStr, team);
    if (team.figures.parent !== this.figures) this.figures.addChild(team.figures);
    team.setTeamData(march);
    march.ArmyPosSpin();
  }

  private release(key: string, team: RMap_TeamObj): void {
    team.HideMoveUpData();
    this.MarchingTeamArr.delete(key);
    this.spare.push(team);
  }

  /** The player's teams say something else. */
  TeamHelpUpData(): void {
    for (const team of this.MarchingTeamArr.values()) team.ShowHelp(true);
  }

  /** Whom the player's teams are after pulses. */
  private showPrey(): void {
    const prey = new Set(ResouMapData.getMyOwnMarchingData().map(({ followHeroUidStr }) => followHeroUidStr));
    const way = Math.abs((this.CurrGlowFilterIdx++ % (2 * GLOW.frames)) - GLOW.frames) / GLOW.frames;
    this.glow.brightness(GLOW.least + (GLOW.most - GLOW.least) * way, false);
    for (const [key, { figures }] of this.MarchingTeamArr) {
      const glows = prey.has(key);
      if (glows !== !!figures.filters?.length) figures.filters = glows ? [this.glow] : null;
    }
  }

  /** The march that a team is about to be sent after, or whose window is open. */
  private aimedAt(): string {
    const info = shownPanel(PanelManageIdx.RMAP_MATCHING_INFO);
    return info && MARKED.includes(info.ShowMarchingType) ? info.HeroUIdsStr : this.TeamRouteLayer.AtkHeroUids;
  }

  private followed(): string {
    return shownPanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO)?.HeroUIdsStr ?? '';
  }

  FrameUpData(): void {
    for (const team of this.MarchingTeamArr.values()) team.setTeamData(team.MarchDartData);
  }

  override onDestroy(): void {
    super.onDestroy();
    this.notices.end();
    for (const team of [...this.MarchingTeamArr.values(), ...this.spare]) team.dispose();
    this.MarchingTeamArr.clear();
    this.TeamRouteLayer.dispose();
  }
}

function shownPanel<I extends PanelManageIdx>(id: I) {
  const { PanelManage } = ManageBasis;
  return PanelManage.IsPanelShow(id) ? PanelManage.getPanelById(id) : null;
}

/** Where soldiers stand around a hero who looks to the right. */
function placesOfSoldiers(): { x: number; y: number }[] {
  const places = UiPackage.create('Resource', 'MarchingTeamArmyPos') as ComponentBasis;
  const list = Array.from({ length: MarchingClass.ARMY_NUM_MAX }, (_, i) => {
    const { x, y } = places.getChild(`g_army${i}`);
    return { x, y };
  });
  places.dispose();
  return list;
}

/** Who goes after somebody else has a way that ends where the other is now. */
function follow(march: MarchingClass): void {
  march.marchRoute = 0;
  const target = march.getMarchIsAtk() ? null : ResouMapData.getMarchingDataByUid(march.followHeroUidStr);
  if (!target) return;
  if (march.MapType && march.marchRouteInfos.length > 1) {
    march.marchRouteInfos[1] = target.CurrPos;
    march.marchRouteDistances[0] = distanceBetween(march.marchRouteInfos[0], target.CurrPos);
    march.estimateTime = march.changeTime + march.marchRouteDistances[0] / march.speed;
    march.marchRoute = 1;
  } else if (target.marchingType === MarchKind.ESCORT) {
    march.marchRouteInfos2 = [march.CurrPos, target.CurrPos];
    march.marchRouteDistances2 = [distanceBetween(march.CurrPos, target.CurrPos)];
    march.marchRoute = 2;
  }
}
