import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { TableRows } from '../../core/TableRows';
import type { UiOf } from '../../engine/ui/UiComponent';
import { drawCity } from './cityRows';

export type CityRow = TableRows['CITY'];
type Grade = UiOf<'Force/AutoCityWar.com_selectCity.lst_choosecity_item'>;

const GRADE_TEXTS = [501121, 501122, 501123, 501152] as const;

/**
 * List from which the player chooses the cities that his groups attack automatically. Cities are sorted by grade.
 * `ForceAutoCityWar` reads the chosen ones (`optionalCityeMap`).
 */
export class ForceAutoOptionalCity {
  showCityTmAMap = new Map<number, CityRow[]>();
  optionalCityeMap = new Map<number, CityRow>();
  isShown = false;

  constructor(
    private readonly view: UiOf<'Force/AutoCityWar.com_selectCity'>,
    private readonly onChange: () => void,
  ) {
    view.getChild('lst_choosecity').setRenderer(this, this.drawGrade);
  }

  onDisplay(): boolean {
    this.isShown = true;
    this.view.getChild('lst_choosecity').numItems = this.showCityTmAMap.size;
    return true;
  }

  onHide(): void {
    this.isShown = false;
  }

  UpData(): void {
    if (this.isShown) this.onDisplay();
  }

  private drawGrade(index: number, row: Grade): void {
    const cities = this.showCityTmAMap.get(index + 1) ?? [];
    const chosen = cities.filter(({ id }) => this.optionalCityeMap.has(id)).length;
    const isPartial = chosen < cities.length;
    row.getChild('text_num').text = TemplateReader.getLanguageById2(Text.FILLED_OF, chosen, cities.length);
    row.getChild('title').text = TemplateReader.getLanguageById(GRADE_TEXTS[index]);
    row.setPage('c_state', cities.length ? 0 : 1);
    row.setPage('c_textColor', isPartial);
    const chooseAll = row.getChild('btn_choosemax');
    chooseAll.enabled = cities.length > 0;
    chooseAll.selected = chosen > 0;
    chooseAll.setPage('c_textColor', isPartial);
    // If only some cities of a grade are chosen, a tap chooses all cities of the grade.
    chooseAll.offAll(this).onClick(this, this.choose, [cities, isPartial]);
    const list = row.getChild('lst_city');
    list.itemRenderer = (place, item) => {
      const city = cities[place];
      const isChosen = this.optionalCityeMap.has(city.id);
      drawCity(item, city);
      item.selected = isChosen;
      item.offAll(this).onClick(this, this.choose, [[city], !isChosen]);
    };
    list.numItems = cities.length;
  }

  private choose(cities: CityRow[], on: boolean): void {
    for (const city of cities)
      if (on) this.optionalCityeMap.set(city.id, city);
      else this.optionalCityeMap.delete(city.id);
    this.UpData();
    this.onChange();
  }
}
