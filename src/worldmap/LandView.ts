import { CityData } from './CityData';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiGraph } from '../engine/ui/UiGraph';
import { UiLoader } from '../engine/ui/UiLoader';
import type { UiObject } from '../engine/ui/UiObject';

const PICTURE = 1024;
const PICTURES = 6;
const COLUMNS = 3;
const ROAD_WIDTH = 9;
/** The ground of a city, and the roads painted on the land, lie so far above its place. */
export const GROUND = 40;

/** Roads within the own land, roads that lead out of it, and all others. */
const ROADS = { own: '#50ffb3', open: '#b1ff5e', other: '#343434' };

export interface Road {
  ends: [number, number];
  line: UiGraph;
}

export function layGround(ground: UiComponent): void {
  for (let i = 0; i < PICTURES; i++) {
    const picture = ground.addChild(new UiLoader());
    picture.setSize(PICTURE, PICTURE);
    picture.setXY((i % COLUMNS) * PICTURE, Math.floor(i / COLUMNS) * PICTURE);
    picture.url = ResConfig.getLegionMapBg(i + 1);
  }
}

/** Every road between two cities, named "1-2". */
export function layRoads(layerOf: (x: number) => UiComponent): Road[] {
  const roads: Road[] = [];
  for (const { id, route, legionCoor } of TemplateReader.getTemplateArray(TemplateReader.CITY))
    for (const next of splitList(route).map(Number)) {
      const end = TemplateReader.getTemplateById(TemplateReader.CITY, next);
      if (!end || next < id) continue;
      const [[x, y], [toX, toY]] = [legionCoor, end.legionCoor].map((place) => splitList(place).map(Number));
      const line = layerOf(x).addChild(new UiGraph());
      line.name = `${id}-${next}`;
      line.setPivot(0, 0.5);
      line.setSize(Math.hypot(toX - x, toY - y), ROAD_WIDTH);
      line.setXY(x, y - GROUND);
      line.rotation = (Math.atan2(toY - y, toX - x) * 180) / Math.PI;
      line.drawShape({ shape: 'rect', fill: ROADS.other, fillAlpha: 0.75, corner: ROAD_WIDTH / 2 });
      roads.push({ ends: [id, next], line });
    }
  return roads;
}

/** Roads between shown cities, by whose they lead to. */
export function showRoads(roads: readonly Road[], isShown: (id: number) => boolean): void {
  for (const { ends, line } of roads) {
    const own = ends.filter((id) => CityData.inst.getCityInfo(id)?.isMyLegion()).length;
    line.visible = ends.every(isShown);
    const isOpen = own === 1 && CityData.inst.isCityConnect(...ends);
    line.color = own === 2 ? ROADS.own : isOpen ? ROADS.open : ROADS.other;
  }
}

/** As round as the frames beside it. */
const CORNER = 8;

/** The land of the cities, small with a viewfinder or large and dragged. */
export class LandView {
  isSmall = true;
  private smallScale: number;

  /** The small map is as large as its view has room for, and at least `leastScale`. */
  constructor(
    private readonly map: UiComponent,
    private readonly land: UiComponent,
    private readonly finder: UiObject,
    private readonly leastScale: number,
  ) {
    this.smallScale = leastScale;
    map.makeScroll({ direction: 'both', clip: true });
    map.on('up', this, this.moveFinder);
  }

  private setScale(scale: number): void {
    this.land.setScale(scale, scale);
    this.map.scrollPane?.setContentSize(this.land.width * scale, this.land.height * scale);
    this.map.clipCorner = CORNER;
    this.showDetails(this.land);
  }

  /** On the small map nobody could read what stands beside a city: it shows the city alone, and larger. */
  private showDetails(layer: UiComponent): void {
    for (const child of layer.children)
      if (child instanceof UiComponent && !child.setPage('c_far', this.isSmall ? 1 : 0)) this.showDetails(child);
  }

  showSmall(): void {
    const { map, land, finder, leastScale } = this;
    const smallScale = Math.max(leastScale, Math.min(map.width / land.width, map.height / land.height));
    this.smallScale = smallScale;
    this.isSmall = true;
    this.setScale(smallScale);
    map.scrollPane!.touchEffect = false;
    map.scrollPane!.scrollTo(0, 0);
    finder.setSize(map.width * smallScale, map.height * smallScale);
    finder.visible = true;
  }

  /** What the viewfinder frames. */
  showLarge(): void {
    const { map, finder, smallScale } = this;
    const x = (finder.x - map.x) / smallScale;
    const y = (finder.y - map.y) / smallScale;
    this.isSmall = false;
    this.setScale(1);
    map.scrollPane!.touchEffect = true;
    map.scrollPane!.scrollTo(x, y);
    finder.visible = false;
  }

  toggle(): void {
    if (this.isSmall) this.showLarge();
    else this.showSmall();
  }

  /** Puts the viewfinder around a place of the small map. */
  frame(x: number, y: number): void {
    const { map, finder } = this;
    const inside = (value: number, size: number, most: number) => Math.max(0, Math.min(value - size / 2, most - size));
    finder.setXY(map.x + inside(x, finder.width, map.width), map.y + inside(y, finder.height, map.height));
  }

  /** Around a place of the land. */
  frameLand(x: number, y: number): void {
    this.frame(x * this.smallScale, y * this.smallScale);
  }

  private moveFinder(info: { stageX: number; stageY: number }): void {
    if (!this.isSmall) return;
    const { x, y } = this.map.stageToLocal(info.stageX, info.stageY);
    this.frame(x, y);
  }
}
