import { propName } from '../../core/attr';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { conditions, HEROES, methodRow, suits, TacticalData, type Unit, unitOf } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardComParam } from './TacticalParams';
import { showUnit, tacticName, uidAt } from './tacticParts';
import { tacticOf } from './tacticRules';

const CHOOSE_TEXTS = { [HEROES]: 212010, 2: 212057 } as Record<number, TextId>;
const CURRENT_BONUS_TEXT = 212024;
const MORE_TEXT = 212034;
const BONUS_TEXT = 212025;
const ELSEWHERE_TEXT = 212023;
const EMPTY = 0;
const CURRENT = 1;
const FREE = 2;
const MOVES = 3;
const REPLACES = 4;

export type UnitCard = UiOf<'Bag/tactic_unit'>;

/**
 * Shows a hero or troop type with the attributes that it would give on this site (position for one unit) of a tactic.
 * Returns its bonus in percent.
 */
export function showCandidate(card: UnitCard, site: number, unit: Unit): number {
  const row = methodRow(site);
  const type = Number(row?.type);
  const result = suits(site, unit, type);
  const grants = TacticalData.getAryProp(row?.prop ?? '', result);
  const list = card.getChild('lst_prop');
  list.itemRenderer = (index: number, item: UiOf<'Bag/unit_prop'>) => {
    const { name, type: kind, base } = grants[index];
    item.getChild('title').text = `${propName(name, kind)}:`;
    item.getChild('text_num').text = base ? `+${base}` : '';
  };
  list.numItems = grants.length;
  card.getChild('text_name').text = String(
    TemplateReader.getTemplateById<string>(type === HEROES ? TemplateReader.HERO : TemplateReader.ARMY, unit.id)
      ?.name ?? '',
  );
  card.getChild('lbl_tips2').getChild('title').text = TemplateReader.getLanguageById2(BONUS_TEXT, result.basePercent);
  showUnit(card.getChild('com_slot_hero'), type, unit);
  return result.basePercent;
}

/** Window to choose the unit for a site of a tactic. */
export class TacticalCardChange extends QF_Window<'Bag/com_array'> {
  /** Conditions of the site for which the player chooses a unit, and the bonus of each in ten-thousandths. */
  static aryBan: string[] = [];
  static aryBanAddition: number[] = [];
  private site = 0;
  private current: Unit | undefined;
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
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoTactical_TacticalGetInfoReq, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private get type(): number {
    return Number(methodRow(this.site)?.type);
  }

  private update(): void {
    const { view, site, type } = this;
    const { inst } = TacticalData;
    const { bans, additions } = conditions(site);
    TacticalCardChange.aryBan = bans;
    TacticalCardChange.aryBanAddition = additions;
    this.current = unitOf(type, uidAt(inst.MapTactical[tacticOf(site)], site));
    view.getChild('title2').text = TemplateReader.getLanguageById(CHOOSE_TEXTS[type]);
    this.showConditions();
    const card = view.getChild('com_hero');
    card.setPage('c_tips', 0);
    card.setPage('c_state', this.current ? CURRENT : EMPTY);
    const bonus = this.current ? showCandidate(card, site, this.current) : 0;
    if (this.current) this.setButton(card, () => this.placeUnit(0));
    view.getChild('text_up').text = this.current ? TemplateReader.getLanguageById2(CURRENT_BONUS_TEXT, bonus) : '';
    const ownUnits: Unit[] =
      type === HEROES ? HeroData.getHeroByJob(0, Object.values(HeroData.getHero()), 0) : CampData.inst.getActiveArmy(0);
    this.units = inst.candidates(
      site,
      ownUnits.filter((unit) => unit.uid !== this.current?.uid),
    );
    view.getChild('lst_hero').numItems = this.units.length;
  }

  private showConditions(): void {
    const { texts } = conditions(this.site);
    const met = TacticalData.inst.getBanCondition(this.site)?.aryCondition ?? [];
    const list = this.view.getChild('lst_ban');
    list.itemRenderer = (index: number, item: UiOf<'Bag/com_array.lst_ban_item'>) => {
      const holds = met[index] > 0;
      item.getChild('text_ban').text = texts[index];
      const count = item.getChild('text_dec');
      count.text = TemplateReader.getLanguageById2(Text.COUNT_OF_MOST, holds ? 1 : 0, 1);
      count.color = holds ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.getChild('text_propup').text = TemplateReader.getLanguageById2(
        MORE_TEXT,
        Math.round(TacticalCardChange.aryBanAddition[index] / 100),
      );
      item.setPage('c_color', holds);
    };
    list.numItems = texts.length;
  }

  private setButton(card: UnitCard, press: () => void, best = false): void {
    const button = card.getChild('btn_add');
    button.setPage('c_ani', best);
    button.offAll(this);
    button.onClick(this, press);
  }

  private drawUnit(index: number, card: UnitCard): void {
    const unit = this.units[index];
    const { inst } = TacticalData;
    const otherSite = (this.type === HEROES ? inst.MapHero : inst.MapArmy)[unit.uid];
    const bonus = showCandidate(card, this.site, unit);
    card.setPage('c_tips', 0);
    card.setPage('c_state', otherSite ? MOVES : this.current ? REPLACES : FREE);
    if (otherSite) {
      card.getChild('text_tips').text = TemplateReader.getLanguageById2(ELSEWHERE_TEXT, tacticName(otherSite));
      this.setButton(card, () => this.chooseUnitOfOtherSite(unit));
      return;
    }
    const currentBonus = this.current ? suits(this.site, this.current, this.type).basePercent : 0;
    this.setButton(card, () => this.placeUnit(unit.uid), index === 0 && bonus > currentBonus);
  }

  private chooseUnitOfOtherSite(unit: Unit): void {
    if (this.current)
      openPanel(PanelManageIdx.TACTICAL_CARDCHANGE_TIPS, {
        targetHero: unit,
        curHeroData: this.current,
        curId: this.site,
      });
    else this.placeUnit(unit.uid);
  }

  private placeUnit(uid: number): void {
    TacticalLogic.sendTacticalReplaceHeroReq(this.site, uid);
    this.closeInterfaceAndRestore();
  }
}
