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
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { cellCentre, cellKey, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { HunterTarget, type ManResClass } from './ManResClass';
import { ResouMapData } from './ResouMapData';
import { Family, serverFlag, shownFamily } from './sides';
import { ElementType } from './rules';

/** Kinds of elements with a label. The names of the label's UI components begin with these values. */
export enum ResTeamUIType {
  Resource = 'Resource',
  Monster = 'Monster',
  Birth = 'Birth',
}

/**
 * The parts of a label are in three separate layers, so that a picture never covers the text of a neighbouring label.
 */
export interface Label {
  up: UiComponent;
  under: UiComponent;
  under2: UiComponent;
}

const LEVEL_TEXT = Text.LEVEL_WORD;
const FREE_AREA_TEXT = Text.FREE_AREA;
const INFLUENCE_TEXT = Text.INFLUENCE;
const HEALTH_WIDTH = 140;
const NAME_MARGIN = 40;
const FLOATS_BELOW = 30;
const WAR_TYPES: readonly number[] = [ElementType.WAR_CHEST, ElementType.WAR_GRAIL, ElementType.WAR_SCORE];

/** Labels of all elements and marches of a field map, above their pictures. */
export class RMap_ResTeamUILayer extends ComponentBasis {
  private static _inst: RMap_ResTeamUILayer | null = null;

  static get inst(): RMap_ResTeamUILayer {
    return (RMap_ResTeamUILayer._inst ??= new RMap_ResTeamUILayer());
  }

  private readonly unders = this.layers();
  private readonly unders2 = this.layers();
  private readonly ups = this.layers();
  readonly TeamUNUI3 = this.layer('TeamUNUI3');
  readonly TeamUNUI1 = this.layer('TeamUNUI1');
  readonly TeamUNUI2 = this.layer('TeamUNUI2');
  readonly TeamUPUI = this.layer('TeamUPUI');
  readonly OccupiedBox = this.layer('OccupiedBox');
  private readonly labels = new Map<string, Label>();
  /**
   * Influence points last shown for each start area, by area id. If the value has changed since, the difference floats
   * up as a number.
   */
  private readonly influences = new Map<number, number>();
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

  private layers(): Record<ResTeamUIType, UiComponent> {
    return { Resource: this.layer('Resource'), Birth: this.layer('Birth'), Monster: this.layer('Monster') };
  }

  /** Updates the label of an element on a cell and returns the label. */
  ShowResUI(kind: ResTeamUIType, x: number, y: number, element: ManResClass): Label {
    const key = kind + cellKey(x, y);
    let label = this.labels.get(key);
    if (!label) {
      label = this.UIHide.get(kind)?.pop() ?? this.createLabel(kind);
      this.labels.set(key, label);
      const place = cellCentre(x, y);
      for (const part of Object.values(label)) {
        part.visible = true;
        part.setXY(place.x - TILE_WIDTH / 2, place.y - TILE_HEIGHT / 2);
      }
    }
    if (kind === ResTeamUIType.Resource) this.fillResource(label, element);
    else if (kind === ResTeamUIType.Monster) this.fillMonster(label, element);
    else this.BirthUpData(label, element);
    return label;
  }

  HideResUI(kind: ResTeamUIType, x: number, y: number): void {
    const key = kind + cellKey(x, y);
    const label = this.labels.get(key);
    if (!label) return;
    this.labels.delete(key);
    for (const part of Object.values(label)) part.visible = false;
    this.UIHide.set(kind, [...(this.UIHide.get(kind) ?? []), label]);
  }

  private createLabel(kind: ResTeamUIType): Label {
    const part = (layer: Record<ResTeamUIType, UiComponent>, name: string) =>
      layer[kind].addChild(UiPackage.create('Resource', kind + name) as UiComponent);
    return { under: part(this.unders, 'UN'), under2: part(this.unders2, 'UN1'), up: part(this.ups, 'UP') };
  }

  private fillResource({ up, under, under2 }: Label, { ResTM }: ManResClass): void {
    up.getChild('text_lv').text = levelText(ResTM?.lv ?? 0);
    up.getChild('text_GatherName').text = ResTM?.name ?? '';
    const type = WAR_TYPES.includes(ResTM?.type ?? 0) ? 1 : 0;
    for (const part of [up, under, under2]) part.setPage('c_type', type);
  }

  private fillMonster(label: Label, monster: ManResClass): void {
    const { up, under, under2 } = label;
    const { monsterHunterType: hunted, monsterLv, star } = monster;
    const isOurs = monster.playerUid === CharData.playerUid || ResouMapData.IsSameLegion(monster.factionUid);
    up.getChild('text_MonsterName').text = monster.monsterName;
    up.getChild('text_lv').text = levelText(monsterLv);
    const side = hunted === HunterTarget.BOSS ? 3 : isOurs ? 2 : 1;
    for (const part of [up, under, under2]) {
      part.setPage('c_GW', hunted ? side : 0);
      part.setPage('c_quality', hunted ? Math.max(star - 1, 0) : 0);
    }
    if (hunted === HunterTarget.BOSS)
      under.getChild('lod_icon').icon = ResConfig.getResouSpace(`icon_h${Math.floor(monsterLv / 100)}`);
    this.monsterUpData(label, monster);
  }

  private monsterUpData({ up, under }: Label, monster: ManResClass): void {
    const isNext =
      !monster.monsterHunterType &&
      !monster.isLimitedHero &&
      !monster.MapType &&
      !SysGameConfig.GUIDE_ONGOING &&
      monster.monsterLv === CharData.huntWildLv + 1;
    for (const part of [up, under]) part.setPage('c_first', isNext);
    under.getChild('bar').width = (monster.monsterHPPer / 100) * HEALTH_WIDTH;
    under.getChild('gro_health').visible = monster.monsterHPPer < 100;
  }

  private BirthUpData({ up, under, under2 }: Label, area: ManResClass): void {
    const family = shownFamily();
    const name = up.getChild('text_alliancename');
    const influence = up.getChild('text_influence');
    const flag = under2.findChild('btn_icon') as UiComponent;
    const holder = ResouMapData.getBirthStatus().get(area.id)?.factionUid ?? 0;
    let flagInfo = '';
    influence.visible = family === Family.TREASURE;
    if (family === Family.TREASURE) {
      const server = ResouMapData.getServiceIDByAreaId(area.id);
      name.text = (server > 0 && CrossServerLogic.inst.getServiceName(server)) || (area.ResTM?.name ?? '');
      const value = ResouMapData.getServiceOccupiedForceValue(server);
      influence.text = TemplateReader.getLanguageById2(INFLUENCE_TEXT, ComFunConfig.frameValue2(value));
      influence.visible = server > 0;
      const previous = this.influences.get(area.id);
      if (previous !== undefined && previous !== value)
        ManageBasis.TweenEffect?.createResValueUpdate(value - previous, influence.x, influence.y + FLOATS_BELOW, up);
      this.influences.set(area.id, value);
    } else if (!holder) {
      name.text = TemplateReader.getLanguageById(FREE_AREA_TEXT);
    } else if (family === Family.KING_WAR) {
      const legion = LegionData.getLegionSimpleInfo(holder);
      name.text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
      flagInfo = legion?.strFlagInfo ?? '';
    } else {
      name.text = CrossServerLogic.inst.getServiceName(holder);
      flagInfo = serverFlag(family, area.id, holder);
    }
    // A reused label may still show the flag of another area: hide that flag if this area has none.
    flag.visible = !!flagInfo;
    LegionLogic.updateLeginFlag(flag, flagInfo, false, family === Family.KING_WAR ? holder : 0);
    under.getChild('img_influence').visible = influence.visible;
    const back = under.getChild('img_alliancename');
    const middle = back.x + back.width / 2;
    back.width = name.textWidth + NAME_MARGIN;
    back.x = middle - back.width / 2;
  }

  /** Plays the animation for a plot that has just been taken. */
  OccupiedBoxShowAni(x: number, y: number): void {
    const name = `ResourceItemUNx:${x}y:${y}`;
    if (this.OccupiedBox.findChild(name)) return;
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
