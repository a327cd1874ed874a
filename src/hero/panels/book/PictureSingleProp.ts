import { explain } from '../../../core/explain';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { stage } from '../../../engine/Stage';
import { changeText } from '../../../player/props';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CommonLabelController } from '../../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import { CardState, levelOf, stateOf, unitOf } from '../../pictures/pictureCards';
import { nextLevel, PictureKind } from '../../pictures/pictureRules';
import type { PictureSinglePropData } from './PictureSinglePropData';

const HELP_TEXT = 2070001;
const RECORD_TEXT = 2070002;
const STAR_NEEDED_TEXT = 2070003;
const HIGHEST_TEXT = 2070004;
const RED_STAR_NEEDED_TEXT = 2070005;
/** Value of `moveType` for a floating text about a gain. */
const GAIN = 0;
/** Stars from 6 on are shown as red stars, counted from 1 again. */
const FIRST_RED_STAR = 6;
/** For each attribute that a picture gives: the child that shows it, and the column with its value at each level. */
const GAINS = [
  ['com_atkup', 'pictureAtk'],
  ['com_defup', 'pictureDef'],
  ['com_hpup', 'pictureMaxhp'],
] as const;

/**
 * Popup of the picture book that creates and upgrades the picture of one hero or troop type. The level of a picture is its
 * number of stars. It cannot have more stars than the hero or troop type.
 *
 * `show` draws the picture with its present and its next level. `upgrade` requests the next one, and `onReply` shows
 * what it has given.
 */
export class PictureSingleProp extends QF_Window<'Picture/star_up'> {
  private record!: PictureSinglePropData;
  /** The level of the picture when it was drawn. Undefined if the player has not created it yet. */
  private level: number | undefined;
  /** Number of upgrades made while the window is open. */
  private upgrades = 0;

  constructor() {
    super('Picture/star_up');
    const help = this.view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    this.view.getChild('btn_jh').onClick(this, this.upgrade);
  }

  /** Opens the window for the picture of a hero or troop type. */
  override onDisplay(record: PictureSinglePropData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.upgrades = 0;
    // This window shows the gained attributes itself, so `HeroData` must not show them as floating texts too.
    HeroData.inst.isFloatWorld = false;
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroUpgradePictureReq, this, this.onReply);
    this.show();
    return true;
  }

  override onHide(): void {
    super.onHide();
    HeroData.inst.isFloatWorld = true;
    GameEventManager.event(GameEventType.HERO_PICPROP_CLOSE, this.upgrades);
  }

  /** Shows the picture now (on the left) and after its next upgrade (on the right), and what this upgrade needs. */
  private show(): void {
    const { view, row } = this;
    const { type, id } = this.record;
    this.level = levelOf(type, id);

    const hasPicture = this.level !== undefined;
    const canAct = stateOf(type, id) !== CardState.NO_ACTION;
    view.setPage('c_btnc', hasPicture);
    view.setPage('c_btns', !canAct);
    const button = view.getChild('btn_jh');
    button.setPage('c_ani', canAct);
    button.enabled = canAct;
    button.getChild('face').title = TemplateReader.getLanguageById(hasPicture ? Text.UPGRADE : Text.ACTIVATE);

    // Without a picture, both sides show what the player would get.
    const presentLevel = this.level ?? this.levelAfterUpgrade;
    this.showUnit(1, presentLevel);
    this.showUnit(2, this.levelAfterUpgrade);
    for (const [name, column] of GAINS) {
      const line = view.getChild(name);
      line.visible = !!row[column];
      line.getChild('text_prop1').text = String(valueAt(row[column], this.level));
      line.getChild('text_prop2').text = String(valueAt(row[column], this.levelAfterUpgrade));
    }
    view.getChild('text_tips').text = this.requirement();
  }

  /** Shows the hero or troop type on the left (1) or on the right (2), with the stars of a level of its picture. */
  private showUnit(side: 1 | 2, level: number): void {
    const { view, row } = this;
    const { type, id } = this.record;
    const slotKind = type === PictureKind.HERO ? GameDataConfig.COST_TYPE_HERO : GameDataConfig.COST_TYPE_ARMY;
    ComSlot.setComSlot(view.getChild(`com_hero${side}`), `${slotKind}:${id}:0`).setOnClick(false);
    view.getChild(`text_heroname${side}`).text = row.name;
    view.getChild(`com_star${side}`).setPage('c_star', level);
  }

  /** Says what the next upgrade needs, for example that the hero must have 4 stars. */
  private requirement(): string {
    const { type, id } = this.record;
    const kindAndName = [
      TemplateReader.getLanguageById(type === PictureKind.HERO ? Text.HEROES : Text.TROOPS),
      this.row.name,
    ];
    if (this.level === undefined) return TemplateReader.getLanguageById2(RECORD_TEXT, ...kindAndName);
    if (this.level >= GameDataConfig.HERO_STAR) return TemplateReader.getLanguageById(HIGHEST_TEXT);
    // If the picture has all stars of its unit, the unit must gain the next star first.
    const canUpgrade = stateOf(type, id) !== CardState.NO_ACTION;
    const nextStarOfUnit = (unitOf(type, id)?.star ?? 0) + 1;
    return starsNeeded(canUpgrade ? this.levelAfterUpgrade : nextStarOfUnit, kindAndName);
  }

  /** Creates or upgrades the picture. The reply calls `onReply`. */
  private upgrade(): void {
    const { type, id } = this.record;
    const unit = unitOf(type, id);
    if (unit && stateOf(type, id) !== CardState.NO_ACTION) PictureBookLogic.sendUpgrade(type, unit.uid);
  }

  /**
   * Called after the upgrade of any picture. If it was the shown one, shows the gained attributes and closes the window
   * when no further upgrade is possible.
   */
  private onReply(): void {
    const { type, id } = this.record;
    const before = this.level;
    const now = levelOf(type, id);
    // The reply was about another picture.
    if (now === before) return;
    this.upgrades++;

    // Each attribute has the form "name_share_value,…", with one entry for each level.
    const attributes = GAINS.map(([, column]) => this.row[column]).filter(Boolean);
    const aryItem = attributes.map((attribute) => {
      const gain = valueAt(attribute, now) - valueAt(attribute, before);
      return { des: changeText(TemplateReader.getPropertyToNameEx(attribute), String(gain)), moveType: GAIN };
    });
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      x: stage.width / 2,
      y: stage.height / 2 + 100,
      mapParam: { aryItem },
    });

    if (stateOf(type, id) === CardState.NO_ACTION) this.closeInterface();
    else this.show();
  }

  /** Table row of the hero or troop type. */
  private get row() {
    const { type, id } = this.record;
    return type === PictureKind.HERO
      ? TemplateReader.getTemplateById(TemplateReader.HERO, id)!
      : TemplateReader.getTemplateById(TemplateReader.ARMY, id)!;
  }

  private get levelAfterUpgrade(): number {
    return nextLevel(this.level, this.row);
  }
}

/** Says how many stars a hero or troop type needs. Red stars are counted from 1 again. */
function starsNeeded(stars: number, kindAndName: readonly string[]): string {
  const areRed = stars >= FIRST_RED_STAR;
  return areRed
    ? TemplateReader.getLanguageById2(RED_STAR_NEEDED_TEXT, ...kindAndName, stars - FIRST_RED_STAR + 1)
    : TemplateReader.getLanguageById2(STAR_NEEDED_TEXT, ...kindAndName, stars);
}

/**
 * Value of an attribute at a level of the picture; 0 if the picture is not created. `column` has the form
 * "name_share_value,…", with one entry for each level.
 */
function valueAt(column: string, level: number | undefined): number {
  if (level === undefined) return 0;
  const [, , value] = splitPlaces(column)[level]?.split('_') ?? [];
  return Number(value ?? 0);
}
