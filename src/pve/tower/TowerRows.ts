import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { type TeamPlace, drawOccupant } from './drawTowerTeam';
import { TowerData } from './TowerData';
import { type TowerRow, MAX_LINES, hideLine, drawLine, positionX } from './towerLines';
import { RESERVE, placesOf, linesUp, occupantKey } from './towerRules';
import { type TowerTeam, type Occupant, conditionOf, isOwnTeam } from './towerTeams';

type Layer = RowOf<typeof TemplateReader.TOWER_FOREVER>;

/** Layers count from the top. */
const TOP_LAYER = 1;
/**
 * Pages of `c_num`, which places the teams of a layer and the lines to the layer above. "3:2" is the page for three
 * positions below two.
 */
const LAYER_PAGES = ['1:0', '2:1', '2:2', '3:2', '3:3', '4:3', '4:4', '5:4', '5:5'];
/** The same for the row of the reserve. */
const RESERVE_PAGE = 9;

/** For so many milliseconds after a change, the player may not have noticed the new team at a position. */
const MS_TO_NOTICE = 1000;
/** Arrival time of teams that were there when the player opened the tower. */
const LONG_AGO = -MS_TO_NOTICE;

/** An attack of one of the player's teams on a position of the tower. */
export interface TowerAttack {
  team: TowerTeam;
  layer: number;
  position: number;
  /** The team that the player saw there, if he attacks from the window that shows a team. `TowerMain` sets it then. */
  seen?: Occupant;
}

interface Taps {
  onAttack: (attack: TowerAttack) => void;
  onTeam: (occupant: Occupant, layer: number, position: number) => void;
}

/**
 * The layers of the tower as a list, from the top. A line leads from each of the player's teams to every position above
 * that it can attack. Below the lowest layer, the selected team of the reserve has a row of its own.
 */
export class TowerRows {
  /** The selected team of the reserve. Only this one can attack the lowest layer. `TowerMain` selects it. */
  m_YuBeiQu: TowerTeam | null = null;
  /** Whether the attack buttons at the lines are disabled. `TowerFight` sets this for some seconds after an attack. */
  m_bBattleInterva = false;
  /** Number of the row to which the list has scrolled last, see `rowNumberOf`. */
  private m_nLocationLayer = 0;
  /** The team at each position, and when the player could first see it there. */
  private readonly arrivals = new Map<string, { team: string; at: number }>();

  constructor(
    private readonly view: UiOf<'Arena/Tower'>,
    private readonly taps: Taps,
  ) {
    view.getChild('lst_tower').setVirtual();
    view.getChild('lst_tower').setRenderer(this, this.onRenderTower);
    view.getChild('btn_up').onClick(this, this.onClickJumpLocation, [-1]);
    view.getChild('btn_down').onClick(this, this.onClickJumpLocation, [1]);
  }

  private get tower() {
    return TowerData.inst;
  }

  private get layers() {
    return TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER);
  }

  // Drawing

  update(): void {
    // The team of the reserve may have won a position in the tower, or have new heroes.
    const selectedTeam = this.m_YuBeiQu && this.tower.getTeamByIndex(this.m_YuBeiQu.index);
    this.m_YuBeiQu = selectedTeam?.layer === RESERVE ? selectedTeam : null;
    const hasReserveRow = !!this.m_YuBeiQu;
    this.view.getChild('lst_tower').numItems = this.layers.length + Number(hasReserveRow);
  }

  /** Draws a layer with its teams, and lines from the player's teams to the layer above. */
  private onRenderTower(index: number, row: TowerRow): void {
    const layer = this.layers[index];
    if (!layer) {
      this.onRenderYuBeiQu(row);
      return;
    }
    const layerAbove = this.layers[index - 1];
    row.name = `layer_${layer.id}`;
    row.setPage('c_num', LAYER_PAGES.indexOf(`${placesOf(layer)}:${placesOf(layerAbove)}`));
    row.getChild('text_layerNum').text = String(layer.id);

    // Several teams with the same condition for their heroes, such as a hero class, give the layer a bonus: these teams
    // are marked, and a button shows the bonuses.
    const aryBuff = this.tower.getResonateBuff(layer.id);
    const bonusButton = row.getChild('btn_change');
    bonusButton.offAll(this);
    bonusButton.onClick(this, () => openPanel(PanelManageIdx.TOWER_BUFF, { aryBuff, layer: layer.id }));
    const conditionsWithBonus = new Set(aryBuff.filter(({ num: teams }) => teams > 1).map(({ type }) => type));
    const list = row.getChild('lst_team');
    list.itemRenderer = (at: number, place: TeamPlace) =>
      this.onRenderHero(place, layer.id, at + 1, conditionsWithBonus);
    list.numItems = placesOf(layer);
    this.drawLinesUp(row, layer, layerAbove);
  }

  /**
   * Draws the team at a position of a layer, and remembers when it has come there. It is marked if its condition gives
   * the layer a bonus.
   */
  private onRenderHero(
    place: TeamPlace,
    layer: number,
    position: number,
    conditionsWithBonus: ReadonlySet<string>,
  ): void {
    const occupant = this.tower.getEnemyInfo(layer, position)!;
    const positionKey = `${layer}_${position}`;
    const team = occupantKey(occupant);
    const previous = this.arrivals.get(positionKey);
    const hasChanged = previous?.team !== team;
    // Teams that are there when the row is first drawn have not just arrived.
    if (hasChanged) this.arrivals.set(positionKey, { team, at: previous ? timer.now : LONG_AGO });

    place.name = `place_${position}`;
    drawOccupant(place, occupant);
    place.setPage('c_resonate', conditionsWithBonus.has(conditionOf(occupant)));
    place.offAll(this);
    place.onClick(this, () => this.taps.onTeam(occupant, layer, position));
  }

  /** Draws a line from each of the player's teams in a layer to the positions above that it can attack. */
  private drawLinesUp(row: TowerRow, layer: Layer, layerAbove: Layer): void {
    const [positions, positionsAbove] = [placesOf(layer), placesOf(layerAbove)];
    const lines = linesUp(positions, positionsAbove);
    for (let line = 1; line <= MAX_LINES; line++) {
      const way = lines[line - 1];
      const team = way && this.tower.getEnemyInfo(layer.id, way.from);
      if (!isOwnTeam(team)) {
        hideLine(row, line);
        continue;
      }
      const button = drawLine(row, line, positionX(way.from, positions), positionX(way.to, positionsAbove));
      this.setAttack(button, { team, layer: layerAbove.id, position: way.to });
    }
  }

  /** Draws the row of the reserve with the selected team. */
  private onRenderYuBeiQu(row: TowerRow): void {
    const team = this.m_YuBeiQu!;
    row.name = 'layer_reserve';
    row.setPage('c_num', RESERVE_PAGE);
    const list = row.getChild('lst_team');
    list.itemRenderer = (_at: number, place: TeamPlace) => {
      drawOccupant(place, team);
      place.setPage('c_resonate', false);
      place.offAll(this);
      // The reserve has no numbered positions.
      place.onClick(this, () => this.taps.onTeam(team, RESERVE, 0));
    };
    list.numItems = 1;

    // The team can attack every position of the lowest layer. A line goes straight up to each of them.
    const { lowestLayer } = this.tower;
    const positions = placesOf(this.layers[lowestLayer - 1]);
    for (let line = 1; line <= MAX_LINES; line++) {
      const x = positionX(line, positions);
      if (line <= positions) this.setAttack(drawLine(row, line, x, x), { team, layer: lowestLayer, position: line });
      else hideLine(row, line);
    }
  }

  private setAttack(button: UiObject, attack: TowerAttack): void {
    button.enabled = !this.m_bBattleInterva;
    button.offAll(this);
    button.onClick(this, () => this.taps.onAttack(attack));
  }

  // Teams that have just arrived

  /** Whether the player may not have noticed yet that another team has come to a position. */
  hasJustChanged(layer: number, position: number): boolean {
    const arrivedAt = this.arrivals.get(`${layer}_${position}`)?.at ?? LONG_AGO;
    return timer.now < arrivedAt + MS_TO_NOTICE;
  }

  /** Called when the player sees the whole tower anew, so that no team counts as just arrived. */
  forgetArrivals(): void {
    this.arrivals.clear();
  }

  // Scrolling through the layers

  /** Rows have the numbers of their layers, from 1 at the top. The reserve has the row below the lowest layer. */
  private rowNumberOf(layer: number): number {
    return layer === RESERVE ? this.layers.length + 1 : layer;
  }

  /** The row of a layer or of the reserve; null if it is not on the screen. */
  rowOf(layer: number): TowerRow | null {
    return this.view.getChild('lst_tower').rowAt(this.rowNumberOf(layer) - 1) as TowerRow | null;
  }

  /** Scrolls to a layer or the reserve. The row above is at the top, so that the lines between them are visible. */
  jumpTo(layer: number): void {
    const { view, layers } = this;
    const rowNumber = this.rowNumberOf(layer);
    this.m_nLocationLayer = rowNumber;
    const indexOfRowAbove = Math.max(0, rowNumber - 2);
    view.getChild('lst_tower').scrollToView(indexOfRowAbove, true, true);
    view.getChild('btn_up').visible = rowNumber > 1;
    view.getChild('btn_down').visible = rowNumber < layers.length;
  }

  /**
   * Scrolls up (`direction` -1) or down (1) to the next interesting row. The way up leads to each of the player's teams,
   * then to the leading player, and ends at the top. The way down leads back over the same stops.
   */
  private onClickJumpLocation(direction: number): void {
    const { m_nLocationLayer: shownRow, tower } = this;
    const leadersLayer = tower.getMaxPlayerLayer();
    const ownLayers = tower.selfTeam.map(({ layer }) => layer).filter((layer) => layer !== RESERVE);
    if (direction < 0) {
      const ownAbove = ownLayers.filter((layer) => layer < shownRow);
      const isLeaderAbove = leadersLayer > 0 && leadersLayer < shownRow;
      const lastStop = isLeaderAbove ? leadersLayer : TOP_LAYER;
      this.jumpTo(ownAbove.length ? Math.max(...ownAbove) : lastStop);
      return;
    }
    // No team of the player is above the leading player, so on the way down he can only be the first stop.
    const isLeaderNext = shownRow === TOP_LAYER && leadersLayer > TOP_LAYER;
    const ownBelow = ownLayers.filter((layer) => layer > shownRow);
    const nextOwn = ownBelow.length ? Math.min(...ownBelow) : this.layers.length;
    this.jumpTo(isLeaderNext ? leadersLayer : nextOwn);
  }
}
