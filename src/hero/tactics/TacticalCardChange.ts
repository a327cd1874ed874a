import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { TacticalData } from './TacticalData';
import { sortForSite } from './fillSites';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardComParam } from './TacticalParams';
import { tacticName, uidAt } from './tacticParts';
import { tacticOf } from './tacticRules';
import { bonusOn, CardUse, showCandidate, type UnitCard } from './unitCard';
import { HEROES, methodRow } from './tacticRows';
import { type Unit, conditions, unitOf } from './siteUnits';

const CHOOSE_HERO_TEXT = 212010;
const CHOOSE_TROOP_TEXT = 212057;
const CURRENT_BONUS_TEXT = 212024;
const MORE_TEXT = 212034;
const ELSEWHERE_TEXT = 212023;
/** Job or country of units that can have any. */
const ANY = 0;

/** What the button of a unit's card does. */
enum CardPage {
  /** The card shows an empty site. */
  EMPTY,
  REMOVE,
  PLACE,
  /** Takes the unit away from another site. */
  MOVE,
  REPLACE,
}

/**
 * Window to choose the unit (a hero or troop type) for a site of a tactic. A site has conditions, such as a certain
 * job. Each condition that the unit meets gives a bonus on the attributes of the site.
 *
 * `update` shows the conditions, the present unit and the others, the best first. `placeUnit` puts the chosen one on
 * the site and closes the window.
 */
export class TacticalCardChange extends QF_Window<'Bag/com_array'> {
  /** Id of the site for which the player chooses a unit. */
  private site = 0;
  /** Kind of the units for this site: `HEROES` or `TROOPS`. */
  private type = HEROES;
  /** The unit that is on the site now. */
  private current: Unit | undefined;
  /** The other units, the best for this site first. */
  private units: Unit[] = [];

  constructor() {
    super('Bag/com_array');
    const list = this.view.getChild('lst_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawUnit);
  }

  override onDisplay(record: TacticalCardComParam): boolean {
    super.onDisplay(record);
    this.site = record.id;
    this.type = Number(methodRow(record.id)?.type);
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoTactical_TacticalGetInfoReq, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows the conditions of the site (position), its present unit, and the units that the player can choose. */
  private update(): void {
    const { view, site, type } = this;
    const { inst } = TacticalData;
    const isForHeroes = type === HEROES;
    view.getChild('title2').text = TemplateReader.getLanguageById(isForHeroes ? CHOOSE_HERO_TEXT : CHOOSE_TROOP_TEXT);
    this.showConditions();

    this.current = unitOf(type, uidAt(inst.MapTactical[tacticOf(site)], site));
    this.showPresentUnit();

    // Heroes of any job and country, or all unlocked troop types.
    const ownUnits: Unit[] = isForHeroes
      ? HeroData.getHeroByJob(ANY, Object.values(HeroData.getHero()), ANY)
      : CampData.inst.getActiveArmy(ANY);
    const otherUnits = ownUnits.filter((unit) => unit.uid !== this.current?.uid);
    this.units = sortForSite(site, otherUnits);
    view.getChild('lst_hero').numItems = this.units.length;
  }

  /** Lists the conditions of the site with their bonuses, and shows which of them the present unit meets. */
  private showConditions(): void {
    const { aryBanAddition: bonuses, texts } = conditions(this.site);
    const met = TacticalData.inst.getBanCondition(this.site)?.aryCondition ?? [];
    const list = this.view.getChild('lst_ban');
    list.itemRenderer = (index: number, item: UiOf<'Bag/com_array.lst_ban_item'>) => {
      const bonusPercent = Math.round(bonuses[index] / 100);
      const isMet = met[index] > 0;
      item.getChild('text_ban').text = texts[index];
      const count = item.getChild('text_dec');
      count.text = TemplateReader.getLanguageById2(Text.COUNT_OF_MOST, isMet ? 1 : 0, 1);
      // Green if the condition is met, otherwise red.
      count.color = isMet ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.getChild('text_propup').text = TemplateReader.getLanguageById2(MORE_TEXT, bonusPercent);
      item.setPage('c_color', isMet);
    };
    list.numItems = texts.length;
  }

  /** Shows the unit that is on the site now, with its bonus and a button that removes it. */
  private showPresentUnit(): void {
    const { view, current: presentUnit } = this;
    const card = view.getChild('com_hero');
    card.setPage('c_tips', CardUse.CHOICE);
    if (!presentUnit) {
      card.setPage('c_state', CardPage.EMPTY);
      view.getChild('text_up').text = '';
      return;
    }
    card.setPage('c_state', CardPage.REMOVE);
    showCandidate(card, this.site, presentUnit);
    // The card's button removes the unit: uid 0 leaves the site empty.
    this.setButton(card, () => this.placeUnit(0));
    const bonus = bonusOn(this.site, presentUnit);
    view.getChild('text_up').text = TemplateReader.getLanguageById2(CURRENT_BONUS_TEXT, bonus);
  }

  /**
   * Shows a unit that the player can put on the site (position) of the tactic. The first one is the best: its button is
   * highlighted if it gives a higher bonus than the present unit.
   */
  private drawUnit(index: number, card: UnitCard): void {
    const unit = this.units[index];
    const otherSite = TacticalData.inst.siteByUnit(this.type)[unit.uid];
    showCandidate(card, this.site, unit);
    card.setPage('c_tips', CardUse.CHOICE);
    if (otherSite) {
      card.setPage('c_state', CardPage.MOVE);
      // Names the tactic to which the other site belongs.
      card.getChild('text_tips').text = TemplateReader.getLanguageById2(ELSEWHERE_TEXT, tacticName(otherSite));
      this.setButton(card, () => this.chooseUnitOfOtherSite(unit));
      return;
    }
    card.setPage('c_state', this.current ? CardPage.REPLACE : CardPage.PLACE);
    const presentBonus = this.current ? bonusOn(this.site, this.current) : 0;
    const isBestChoice = index === 0 && bonusOn(this.site, unit) > presentBonus;
    this.setButton(card, () => this.placeUnit(unit.uid), isBestChoice);
  }

  private setButton(card: UnitCard, press: () => void, isHighlighted = false): void {
    const button = card.getChild('btn_add');
    button.setPage('c_ani', isHighlighted);
    button.offAll(this);
    button.onClick(this, press);
  }

  /** Moves a unit to this site. If the site has a unit, the player first sees what the exchange would change. */
  private chooseUnitOfOtherSite(unit: Unit): void {
    if (this.current)
      openPanel(PanelManageIdx.TACTICAL_CARDCHANGE_TIPS, {
        targetHero: unit,
        curHeroData: this.current,
        curId: this.site,
      });
    else this.placeUnit(unit.uid);
  }

  /** Puts a unit on the site; `uid` 0 removes the present one. */
  private placeUnit(uid: number): void {
    TacticalLogic.sendTacticalReplaceHeroReq(this.site, uid);
    this.closeInterfaceAndRestore();
  }
}
