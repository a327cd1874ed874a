import { Container, Sprite, Texture } from 'pixi.js';
import { CharData } from '../../player/CharData';
import { MarchingClass } from '../marches/MarchingClass';
import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { SmallMap_MarchingTeam } from './SmallMap_MarchingTeam';
import { UiComponent } from '../../engine/ui/UiComponent';
import { arrowsInView } from '../marches/routeArrows';
import { packagePicture } from '../pictures';
import { placeOf } from './smallMapPlaces';

/** Pixels between two arrows of a route. */
const ARROW_WIDTH = 17;
/** A view that contains every arrow of a route. */
const WHOLE_MAP = { x: -1e6, y: -1e6, width: 2e6, height: 2e6 };

/** Marches on the small map, and the routes of those that belong to the player. */
export class SmallMapMarches {
  private readonly ShowTeamMap = new Map<string, SmallMap_MarchingTeam>();
  private readonly HideTeamArr: SmallMap_MarchingTeam[] = [];
  /** Arrows along the routes, by key of the march. `route`: the points of the route, which shows whether it has changed. */
  private readonly ShowRouteMap = new Map<string, { route: string; arrows: Container }>();
  private arrow = Texture.EMPTY;

  /**
   * `follow`: called with the key of the march that the player taps. `placeFor`: returns where the figure of a march at a
   * place of the picture stands, because it must not cover a castle.
   */
  constructor(
    private readonly teams: UiComponent,
    private readonly routes: Container,
    private readonly options: { follow: (march: string) => void; placeFor: (place: Point) => Point },
  ) {
    packagePicture('line_map_yellow', (texture) => (this.arrow = texture));
  }

  /**
   * Moves the marches and their routes. The treasure map shows only the player's marches, the king war all marches that
   * he can see.
   */
  update(): void {
    const isVisible = (march: MarchingClass) =>
      !march.isUnseen() && !ResouMapData.getCloudDispelByPosXY(march.CurrPos.x, march.CurrPos.y);
    const marches = ResouMapData.TiledResInt?.MapType
      ? [...ResouMapData.getMarchingData().values()].filter(isVisible)
      : [...ResouMapData.getMyOwnMarchingData()];
    const shownKeys = new Set(marches.map(({ heroUIdsStr }) => heroUIdsStr));
    for (const key of this.ShowTeamMap.keys()) if (!shownKeys.has(key)) this.removeMarch(key);
    for (const march of marches) {
      const team = this.ShowTeamMap.get(march.heroUIdsStr) ?? this.addTeam(march.heroUIdsStr);
      team.setTeamData(march, CharData.time, this.options.placeFor(placeOf(march.CurrPos)));
      this.showRoute(march);
    }
  }

  /** Adds a figure for the march with the key `march`. */
  private addTeam(march: string): SmallMap_MarchingTeam {
    const team = this.HideTeamArr.pop() ?? new SmallMap_MarchingTeam(this.options.follow);
    this.ShowTeamMap.set(march, team);
    this.teams.addChild(team);
    return team;
  }

  /**
   * Draws the route of a moving march of the player. Called every frame, but draws the arrows again only when the route
   * has changed. The route of a march that follows another march changes every frame.
   */
  private showRoute(march: MarchingClass): void {
    const key = march.heroUIdsStr;
    const drawn = this.ShowRouteMap.get(key);
    const way = march.IsMy() && march.getMarchIsOperational() ? march.marchRouteInfos : [];
    const route = way.map(({ x, y }) => `${x},${y}`).join();
    const isUnchanged = (drawn?.route ?? '') === route;
    if (isUnchanged) return;
    drawn?.arrows.destroy({ children: true });
    this.ShowRouteMap.delete(key);
    if (route) this.ShowRouteMap.set(key, { route, arrows: this.drawArrows(way) });
  }

  /** Draws arrows along a way, which is given in map pixels. */
  private drawArrows(way: readonly Point[]): Container {
    const points = way.map((point) => placeOf(point));
    const lengths = points.slice(1).map((point, i) => Math.hypot(point.x - points[i].x, point.y - points[i].y));
    const arrows = this.routes.addChild(new Container());
    arrowsInView(points, lengths, 0, WHOLE_MAP, ARROW_WIDTH, (x, y, angle) => {
      const arrow = arrows.addChild(new Sprite({ texture: this.arrow, anchor: 0.5 }));
      arrow.position.set(x, y);
      arrow.rotation = angle;
    });
    return arrows;
  }

  /** Removes a march and its route. Its figure is kept for the next march. */
  private removeMarch(key: string): void {
    const team = this.ShowTeamMap.get(key);
    if (team) {
      team.removeFromParent();
      this.HideTeamArr.push(team);
    }
    this.ShowTeamMap.delete(key);
    this.ShowRouteMap.get(key)?.arrows.destroy({ children: true });
    this.ShowRouteMap.delete(key);
  }

  clear(): void {
    for (const key of [...this.ShowTeamMap.keys()]) this.removeMarch(key);
  }
}
