import type { ComPublicData } from '../../core/ComPublicData';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../CityData';
import { legionBuffOf, type IncomeLine, incomeLines } from '../seatRules';
import { Bonus, bonusesOf } from './bonuses';
import { showIncome } from './officePay';

const NONE_YET_TEXT = 503133;
const OF_COUNTRY_TEXT = 503131;

/** Window that explains the bonuses of a city for its officers. */
export class WMapCityOfficerTips extends QF_Window<'WolrdMap/WMapCityOfficerTips'> {
  private cityId = 0;
  private bonuses: Bonus[] = [];

  constructor() {
    super('WolrdMap/WMapCityOfficerTips');
    this.view.getChild('lst_tips').setRenderer(this, this.drawBonus);
  }

  override onDisplay(record: ComPublicData): boolean {
    if (!record.isBack()) this.cityId = record.tab;
    if (!CityData.inst.CitySimpleInfos[this.cityId - 1]) return false;
    super.onDisplay(record);
    this.bonuses = bonusesOf(this.cityId);
    this.view.getChild('lst_tips').numItems = this.bonuses.length;
    return true;
  }

  /** Explains a bonus, with the pay that it brings. The page of `c_buff` selects the texts that are visible. */
  private drawBonus(index: number, item: UiOf<'WolrdMap/WMapCityOfficerTips.lst_tips_item'>): void {
    const bonus = this.bonuses[index];
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, this.cityId);
    const country = HeroData.getCountry(city?.cid ?? 0).text;
    item.setPage('c_buff', bonus);
    item.getChild('btn_buff').setPage('c_buff', bonus);
    item.getChild('btn_buff').getChild('text_country').text = country;
    item.getChild('text_desc1').text = this.legionBonusName();
    item.getChild('text_tips2').text = TemplateReader.getLanguageById2(OF_COUNTRY_TEXT, country);
    showIncome(item.getChild('lst_output'), this.payOf(bonus));
  }

  /** Additional pay per minute that a bonus brings. */
  private payOf(bonus: Bonus): IncomeLine[] {
    if (bonus === Bonus.OWN_CITY || bonus === Bonus.NO_OWN_CITY)
      return incomeLines({ legion: TemplateReader.getGameConfig(Setting.LEGION_PAY) });
    if (bonus !== Bonus.FAVOUR) return [];
    const { grace } = CityData.inst.CitySimpleInfos[this.cityId - 1];
    return incomeLines({ favour: TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, grace)?.money });
  }

  /** Name of the bonus that officers get when at least two officers of the city belong to the player's legion. */
  private legionBonusName(): string {
    const { units } = CityData.inst.CitySimpleInfos[this.cityId - 1];
    const ownLegion = LegionData.inst.legionID;
    const officers = units.filter(({ factionId }) => factionId !== 0 && factionId === ownLegion).length;
    const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, legionBuffOf(officers));
    return buff?.name ?? TemplateReader.getLanguageById(NONE_YET_TEXT);
  }
}
