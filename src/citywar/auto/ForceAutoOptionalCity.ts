import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { TableRows } from '../../core/TableRows';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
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

  /** Draws the cities of a grade, and the button that chooses them together. Grades are numbered from 1. */
  private drawGrade(index: number, row: Grade): void {
    const cities = this.showCityTmAMap.get(index + 1) ?? [];
    const chosenCount = cities.filter(({ id }) => this.optionalCityeMap.has(id)).length;
    row.getChild('text_num').text = TemplateReader.getLanguageById2(Text.FILLED_OF, chosenCount, cities.length);
    row.getChild('title').text = TemplateReader.getLanguageById(GRADE_TEXTS[index]);
    row.setPage('c_state', !cities.length);
    row.setPage('c_textColor', chosenCount < cities.length);
    this.drawChooseAll(row, cities, chosenCount);
    this.drawCities(row.getChild('lst_city'), cities);
  }

  /** Draws the button that chooses all cities of a grade, or none if all are chosen already. */
  private drawChooseAll(row: Grade, cities: CityRow[], chosenCount: number): void {
    const button = row.getChild('btn_choosemax');
    const isAnyMissing = chosenCount < cities.length;
    button.enabled = cities.length > 0;
    button.selected = chosenCount > 0;
    button.setPage('c_textColor', isAnyMissing);
    button.offAll(this).onClick(this, this.choose, [cities, isAnyMissing]);
  }

  /** Lists the cities of a grade. A tap chooses a city, or removes it from the choice. */
  private drawCities(list: UiList<UiButton<'Force/city_pick'>>, cities: CityRow[]): void {
    list.itemRenderer = (place, cityRow) => {
      const city = cities[place];
      const isChosen = this.optionalCityeMap.has(city.id);
      drawCity(cityRow, city);
      cityRow.selected = isChosen;
      cityRow.offAll(this).onClick(this, this.choose, [[city], !isChosen]);
    };
    list.numItems = cities.length;
  }

  /** Chooses cities, or removes them from the choice. */
  private choose(cities: CityRow[], isChosen: boolean): void {
    for (const city of cities)
      if (isChosen) this.optionalCityeMap.set(city.id, city);
      else this.optionalCityeMap.delete(city.id);
    this.UpData();
    this.onChange();
  }
}
