import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { Pool } from '../../engine/Pool';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleDis } from './BattleDis';
import { isOnLeft } from './sides';

const POOL_KEY = 'BattleNameField';
const SECONDS_LEFT_TEXT = 104014;

/** Height of stars and name together, in pixels. */
const NAME_HEIGHT = 42;
const STARS_WIDTH = 80;

/** Page numbers of the UI controller "c_name". */
enum NamePage {
  HIDDEN,
  SHOWN,
}

/**
 * The label of a unit: name and stars above the health bar, and beside it the current status, such as the remaining
 * time of a summoned unit. `syncPoint` moves the label with the unit, and `refresh` updates the status.
 */
export class BattleNameField extends BattleDis<UiOf<'Battle/com_name'>> {
  private status = '';

  constructor() {
    super();
    this.disobject = UiPackage.createComponent('Battle/com_name')!;
    this.disobject.onSwitch(this, this.click);
  }

  static create(parent: UiComponent, ani: BattleAniBase): BattleNameField {
    const field = Pool.take(POOL_KEY, () => new BattleNameField());
    field.disobject.visible = true;
    field.init(ani);
    parent.addChild(field.disobject);
    field.markInUse();
    return field;
  }

  /** Shows a unit's name in the colour of its quality, and its stars. */
  init(ani: BattleAniBase): void {
    const data = ani.data!;
    this.ani = ani;
    this.data = data;
    const { disobject: view } = this;
    // Heroes' names are shown until the battle begins. Later a tap on the field switches them on and off.
    this.changeState(data.type === BattleConfig.UNIT_TYPE_HERO ? NamePage.SHOWN : NamePage.HIDDEN);
    view.setPage('c_color', !isOnLeft(data.isAtt));
    const name = view.getChild('text_name');
    const quality = data.potential + 1;
    name.text = data.name;
    name.color = SysGameConfig.HERO_RANK_COLOR[quality] ?? SysGameConfig.HERO_RANK_COLOR[0];
    name.strokeColor = SysGameConfig.BATTLE_HERO_BORDER_COLOR[quality] ?? SysGameConfig.BATTLE_HERO_BORDER_COLOR[0];
    name.stroke = 3;
    // The status stands beside the health bar, on the side that is turned away from the enemy.
    view.getChild('text_skill').align = isOnLeft(data.isAtt) ? 'right' : 'left';
    view.getChild('star').setPage('c_star', data.star);
    this.showText(true);
    this.setStatus('');
    this.syncPoint();
  }

  syncPoint(): void {
    const { ani, data, disobject: view } = this;
    if (ani && data) view.setXY(ani.x - view.width / 2, ani.y - ani.figureHeight - view.height - 10);
  }

  /** Updates the status. */
  refresh(): void {
    const { data } = this;
    if (!data) return;
    // Summoned units and puppets live only for a limited time.
    if (data.isSummon) this.setStatus(secondsLeft(data.aliveTime));
    else if (data.puppet > 0) this.setStatus(secondsLeft(data.puppet));
    else this.setStatus(buffCount(data));
  }

  click(): void {
    this.changeState(1 - this.disobject.getController('c_name').selectedIndex);
  }

  changeState(page: number): void {
    this.disobject.getController('c_name').selectedIndex = page;
  }

  /** Whether the name is visible, unless it covers another one. */
  get isShown(): boolean {
    return this.disobject.visible && this.disobject.getController('c_name').selectedIndex === NamePage.SHOWN;
  }

  get isOfHero(): boolean {
    return this.data?.type === BattleConfig.UNIT_TYPE_HERO;
  }

  /** Whether name or stars of the two labels lie over each other. */
  covers({ disobject: other }: BattleNameField): boolean {
    const { disobject: view } = this;
    const width = (widthOfName(view) + widthOfName(other)) / 2;
    return Math.abs(view.x - other.x) < width && Math.abs(view.y - other.y) < NAME_HEIGHT;
  }

  /** Shows or hides name and stars, which `c_name` has made visible. */
  showText(hasRoom: boolean): void {
    this.disobject.getChild('text_name').alpha = this.disobject.getChild('star').alpha = hasRoom ? 1 : 0;
  }

  clean(): void {
    if (!this.markUnused()) return;
    this.ani = null;
    this.data = null;
    this.disobject.removeFromParent();
    this.disobject.getChild('text_name').text = '';
    this.setStatus('');
    Pool.recover(POOL_KEY, this);
  }

  /** Called ten times per second: sets the text only if it has changed, because drawing text is slow. */
  private setStatus(text: string): void {
    if (text === this.status) return;
    this.status = text;
    this.disobject.getChild('text_skill').text = text;
  }
}

const widthOfName = (view: UiOf<'Battle/com_name'>): number =>
  Math.max(STARS_WIDTH, view.getChild('text_name').textWidth);

const secondsLeft = (ms: number): string => TemplateReader.getLanguageById2(SECONDS_LEFT_TEXT, Math.ceil(ms / 1000));

/**
 * Text with the number of a unit's buffs of one kind, or "". Only some kinds are counted, and have the id of their text
 * in `battleshow`. If a unit has several of these kinds, only one of them is shown.
 */
function buffCount(unit: BattleUnitData): string {
  let text = '';
  for (const buffsOfKind of unit.buffTotalList.values()) {
    const [buff] = buffsOfKind;
    const isCounted = buff?.battleshow && buff.showtype === 'count';
    if (isCounted) text = TemplateReader.getLanguageById2(buff.battleshow as TextId, buffsOfKind.length);
  }
  return text;
}
