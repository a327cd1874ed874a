import { sideOfArea } from './areaSide';
import { Text } from '../core/texts';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { stageAndLevel } from '../pve/monsterHunt/hunterRules';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { cellCentre, cellKey, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { type ManResClass } from './ManResClass';
import { ResouMapData } from './ResouMapData';
import { Family, shownFamily } from './sides';
import { ElementType } from './rules';
import { HunterTarget } from './elementTypes';

// Labels on a field map: the names, levels, health and flags above resources, monsters and start areas. When the map
// draws such an element it calls `ShowResUI`, which adds or updates the label. When the element leaves the view, the
// map calls `HideResUI`, which keeps the label for another element.
//
// Each label has three parts in separate layers, so that a picture never covers the text of a neighbouring label.
// Marches add their own labels to the layers `Team…`.

/** Kinds of elements with a label. The names of the label's UI components begin with these values. */
export enum ResTeamUIType {
  Resource = 'Resource',
  Monster = 'Monster',
  Birth = 'Birth',
}

/** The parts of a label, from the top layer down. */
export interface Label {
  /** Texts. */
  up: UiComponent;
  /** Pictures behind the texts. */
  under2: UiComponent;
  under: UiComponent;
}

const LEVEL_TEXT = Text.LEVEL_WORD;
const INFLUENCE_TEXT = Text.INFLUENCE;
const HEALTH_WIDTH = 140;
const NAME_MARGIN = 40;
const FLOATS_BELOW = 30;
const WAR_TYPES: readonly number[] = [ElementType.WAR_CHEST, ElementType.WAR_GRAIL, ElementType.WAR_SCORE];

/**
 * Pages of the controller `c_GW` in the labels of monsters. All but `ORDINARY` are for targets of the monster hunt,
 * which players have tracked down.
 */
enum MonsterPage {
  ORDINARY,
  OF_OTHERS,
  OURS,
  BOSS,
}

/** Labels of all elements and marches of a field map, above their pictures. */
export class RMap_ResTeamUILayer extends ComponentBasis {
  private static _inst: RMap_ResTeamUILayer | null = null;

  static get inst(): RMap_ResTeamUILayer {
    return (RMap_ResTeamUILayer._inst ??= new RMap_ResTeamUILayer());
  }

  // Later layers cover earlier ones. The beginning of their names is the kind of the label (`Bir` is for start areas), `UP`
  // means texts, and `UN` the pictures behind them.
  private readonly ResUNUI1 = this.layer('ResUNUI1');
  private readonly MonUNUI1 = this.layer('MonUNUI1');
  private readonly ResUNUI2 = this.layer('ResUNUI2');
  private readonly BirUNUI2 = this.layer('BirUNUI2');
  private readonly MonUNUI2 = this.layer('MonUNUI2');
  private readonly ResUPUI = this.layer('ResUPUI');
  private readonly MonUPUI = this.layer('MonUPUI');
  readonly TeamUNUI1 = this.layer('TeamUNUI1');
  readonly TeamUNUI2 = this.layer('TeamUNUI2');
  readonly TeamUNUI3 = this.layer('TeamUNUI3');
  /** Names of start areas with their backgrounds. Teams and carts that wait there must not cover them. */
  private readonly BirUNUI1 = this.layer('BirUNUI1');
  private readonly BirUPUI = this.layer('BirUPUI');
  readonly TeamUPUI = this.layer('TeamUPUI');
  readonly OccupiedBox = this.layer('OccupiedBox');
  /** The layers for each part of a label, by kind. */
  private readonly partLayers = {
    under: { Resource: this.ResUNUI1, Birth: this.BirUNUI1, Monster: this.MonUNUI1 },
    under2: { Resource: this.ResUNUI2, Birth: this.BirUNUI2, Monster: this.MonUNUI2 },
    up: { Resource: this.ResUPUI, Birth: this.BirUPUI, Monster: this.MonUPUI },
  };
  /** Labels in use, by kind and cell. */
  private readonly labels = new Map<string, Label>();
  /**
   * Influence points last shown for each start area, by area id. If the value has changed since, the difference floats
   * up as a number.
   */
  private readonly influences = new Map<number, number>();
  /** Hidden labels, which are used again, by kind. */
  private readonly UIHide = new Map<ResTeamUIType, Label[]>();

  constructor() {
    super();
    this.name = 'RMap_ResTeamUILayer';
    this.touchable = false;
    this.node.enableRenderGroup();
    GameEventManager.on(GameEventType.RMAP_OCCUPIED_BOX_SHOW_ANI, this, this.OccupiedBoxShowAni);
  }

  private layer(name: string): UiComponent {
    const layer = this.addChild(new UiComponent());
    layer.name = name;
    return layer;
  }

  /** Updates the label of an element on a cell and returns the label. */
  ShowResUI(kind: ResTeamUIType, x: number, y: number, element: ManResClass): Label {
    const label = this.labels.get(kind + cellKey(x, y)) ?? this.addLabel(kind, x, y);
    if (kind === ResTeamUIType.Resource) this.fillResource(label, element);
    else if (kind === ResTeamUIType.Monster) this.fillMonster(label, element);
    else this.BirthUpData(label, element);
    return label;
  }

  /** Adds a label to a cell. Reuses a hidden label if there is one. */
  private addLabel(kind: ResTeamUIType, x: number, y: number): Label {
    const label = this.UIHide.get(kind)?.pop() ?? this.createLabel(kind);
    this.labels.set(kind + cellKey(x, y), label);
    const place = cellCentre(x, y);
    for (const part of Object.values(label)) {
      part.visible = true;
      part.setXY(place.x - TILE_WIDTH / 2, place.y - TILE_HEIGHT / 2);
    }
    return label;
  }

  private createLabel(kind: ResTeamUIType): Label {
    const { under, under2, up } = this.partLayers;
    const create = (layer: Record<ResTeamUIType, UiComponent>, name: string) =>
      layer[kind].addChild(UiPackage.create('Resource', kind + name) as UiComponent);
    return { under: create(under, 'UN'), under2: create(under2, 'UN1'), up: create(up, 'UP') };
  }

  /** Hides the label of an element. It is reused for another one. */
  HideResUI(kind: ResTeamUIType, x: number, y: number): void {
    const key = kind + cellKey(x, y);
    const label = this.labels.get(key);
    if (!label) return;
    this.labels.delete(key);
    for (const part of Object.values(label)) part.visible = false;
    this.UIHide.set(kind, [...(this.UIHide.get(kind) ?? []), label]);
  }

  private fillResource({ up, under, under2 }: Label, { ResTM }: ManResClass): void {
    up.getChild('text_lv').text = levelText(ResTM?.lv ?? 0);
    up.getChild('text_GatherName').text = ResTM?.name ?? '';
    const isOfKingWar = WAR_TYPES.includes(ResTM?.type ?? 0);
    for (const part of [up, under, under2]) part.setPage('c_type', isOfKingWar);
  }

  /** Shows name, level and health of a monster, and whose target it is in the monster hunt. */
  private fillMonster(label: Label, monster: ManResClass): void {
    const { up, under, under2 } = label;
    const { monsterLv, star } = monster;
    up.getChild('text_MonsterName').text = monster.monsterName;
    up.getChild('text_lv').text = levelText(monsterLv);
    const kind = monsterPage(monster);
    const isHunted = kind !== MonsterPage.ORDINARY;
    // Stars are counted from 1, pages from 0.
    const starPage = isHunted ? Math.max(star - 1, 0) : 0;
    for (const part of [up, under, under2]) {
      part.setPage('c_GW', kind);
      part.setPage('c_quality', starPage);
    }
    if (kind === MonsterPage.BOSS) under.getChild('lod_icon').icon = bossIcon(monsterLv);
    this.monsterUpData(label, monster);
  }

  /** Shows the health of a wounded monster, and an arrow above monsters of the next level that the player can reach. */
  private monsterUpData({ up, under }: Label, monster: ManResClass): void {
    const isOnTreasureMap = !monster.MapType;
    const isOrdinary = isOnTreasureMap && !monster.monsterHunterType && !monster.isLimitedHero;
    const isNextLevel = monster.monsterLv === CharData.huntWildLv + 1;
    const hasArrow = isOrdinary && isNextLevel && !SysGameConfig.GUIDE_ONGOING;
    for (const part of [up, under]) part.setPage('c_first', hasArrow);
    under.getChild('bar').width = (monster.monsterHPPer / 100) * HEALTH_WIDTH;
    under.getChild('gro_health').visible = monster.monsterHPPer < 100;
  }

  /**
   * Shows the name and flag of the server or legion that has a start area. On the treasure map also the influence points
   * of the server.
   */
  private BirthUpData({ up, under, under2 }: Label, area: ManResClass): void {
    const side = sideOfArea(area);
    const name = up.getChild('text_alliancename');
    name.text = side.name;
    this.showInfluence(up, area.id);
    under.getChild('img_influence').visible = up.getChild('text_influence').visible;

    const flag = under2.findChild('btn_icon') as UiComponent;
    // A reused label may still show the flag of another area: hide that flag if this area has none.
    flag.visible = !!side.flag;
    // The flag of a legion also shows whether the legion is the king's.
    LegionLogic.updateLeginFlag(flag, side.flag, false, side.legion ?? 0);

    // The background gets wide enough for the name. Its centre stays in place.
    const background = under.getChild('img_alliancename');
    const centre = background.x + background.width / 2;
    background.width = name.textWidth + NAME_MARGIN;
    background.x = centre - background.width / 2;
  }

  /**
   * Shows the influence points of the server that has a start area, only on the treasure map. If the points have changed,
   * the difference floats up.
   */
  private showInfluence(label: UiComponent, areaId: number): void {
    const influence = label.getChild('text_influence');
    const isTreasureMap = shownFamily() === Family.TREASURE;
    if (!isTreasureMap) {
      influence.visible = false;
      return;
    }
    const server = ResouMapData.getServiceIDByAreaId(areaId);
    const points = ResouMapData.getServiceOccupiedForceValue(server);
    influence.text = TemplateReader.getLanguageById2(INFLUENCE_TEXT, ComFunConfig.frameValue2(points));
    influence.visible = server > 0;
    const change = points - (this.influences.get(areaId) ?? points);
    if (change) ManageBasis.TweenEffect?.createResValueUpdate(change, influence.x, influence.y + FLOATS_BELOW, label);
    this.influences.set(areaId, points);
  }

  /** Plays the animation for a plot that has just been taken. */
  OccupiedBoxShowAni(x: number, y: number): void {
    const name = `ResourceItemUNx:${x}y:${y}`;
    const isPlaying = !!this.OccupiedBox.findChild(name);
    if (isPlaying) return;
    const mark = UiPackage.createComponent('Resource/ResourceItemUN');
    if (!mark) return;
    const place = cellCentre(x, y);
    mark.name = name;
    mark.setXY(place.x - TILE_WIDTH / 2, place.y - TILE_HEIGHT / 2);
    this.OccupiedBox.addChild(mark);
    mark.getTransition('ani_tips').play(Callback.of(null, () => mark.dispose()));
  }

  override onDestroy(): void {
    super.onDestroy();
    RMap_ResTeamUILayer._inst = null;
  }
}

const levelText = (level: number): string => TemplateReader.getLanguageById(LEVEL_TEXT) + level;

/** Icon of a boss in the monster hunt. His level contains his stage, which decides the icon: 203 is level 3 of stage 2. */
function bossIcon(level: number): string {
  const [stage] = stageAndLevel(level);
  return ResConfig.getResouSpace(`icon_h${stage}`);
}

function monsterPage({ monsterHunterType, playerUid, factionUid }: ManResClass): MonsterPage {
  if (monsterHunterType === HunterTarget.NONE) return MonsterPage.ORDINARY;
  if (monsterHunterType === HunterTarget.BOSS) return MonsterPage.BOSS;
  const isOurs = playerUid === CharData.playerUid || ResouMapData.IsSameLegion(factionUid);
  return isOurs ? MonsterPage.OURS : MonsterPage.OF_OTHERS;
}
