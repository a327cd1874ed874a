import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Callback } from '../engine/Callback';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { cellCentre, cellKey, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { type ManResClass } from './elements/ManResClass';
import { BirthUpData } from './startAreas/startAreaLabel';
import { type Label, fillMonster, fillResource } from './elements/elementLabels';

// Labels on a field map: the names, levels, health and flags above resources, monsters and start areas. When the map
// draws such an element it calls `ShowResUI`, which adds or updates the label. When the element leaves the view, the
// map calls `HideResUI`, which keeps the label for another element. `elementLabels.ts` and `startAreaLabel.ts` fill the
// labels.
//
// Each label has three parts in separate layers, so that a picture never covers the text of a neighbouring label.
// Marches add their own labels to the layers `Team…`.

/** Kinds of elements with a label. The names of the label's UI components begin with these values. */
export enum ResTeamUIType {
  Resource = 'Resource',
  Monster = 'Monster',
  Birth = 'Birth',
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
  /** Influence points last shown for each start area, by area id. */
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
    if (kind === ResTeamUIType.Resource) fillResource(label, element);
    else if (kind === ResTeamUIType.Monster) fillMonster(label, element);
    else BirthUpData(label, element, this.influences);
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
