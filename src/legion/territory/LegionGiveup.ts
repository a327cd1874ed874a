import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { castlePicture } from '../legionNames';
import { isWarTime } from './cityActions';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const AFTERWARDS_TEXT = 601885;
const CHOSEN_TEXT = 601886;

/** Gives up several cities at once. */
export class LegionGiveup extends QF_Window<'Legion/win_giveup'> {
  private cities: CityCellData[] = [];
  /** Ids of the selected cities. Indices would select other cities when the list changes. */
  private readonly chosen = new Set<number>();

  constructor() {
    super('Legion/win_giveup');
    const { view } = this;
    view.getChild('list_city').setRenderer(this, this.drawCity);
    view.getChild('btn_all').onClick(this, () => {
      const selectsAll = view.getChild('btn_all').selected;
      this.chosen.clear();
      if (selectsAll) for (const { m_nCityID } of this.ownCities) this.chosen.add(m_nCityID);
      this.update();
    });
    view.getChild('btn_yes').onClick(this, this.askForConfirmation);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.chosen.clear();
    this.cities = [];
    this.update();
    GameEventManager.on(E.CITY_UPDATE, this, this.update);
    return true;
  }

  /** The listed cities that the legion still holds. Lost ones keep their rows, so that the others do not move. */
  private get ownCities(): CityCellData[] {
    return this.cities.filter((city) => city.isMyLegion());
  }

  /** Lists the legion's cities, those with the most dominion points first. */
  private update(): void {
    const { view } = this;
    const points = ({ m_temCity }: CityCellData) => m_temCity?.dominate ?? 0;
    const heldCities = [...CityData.inst.getAllCity().values()]
      .filter((city) => city.isMyLegion() && CityData.isNormalCity(city.m_nCityID))
      .sort((a, b) => points(b) - points(a) || a.m_nCityID - b.m_nCityID);
    // Listed cities keep their rows, so that the player does not tap the wrong one.
    this.cities = keepRows(this.cities, heldCities, ({ m_nCityID }) => m_nCityID);
    const heldIds = new Set(heldCities.map(({ m_nCityID }) => m_nCityID));
    for (const id of this.chosen) if (!heldIds.has(id)) this.chosen.delete(id);
    const hasNoCities = !heldCities.length;
    view.setPage('c_num', hasNoCities);
    view.getChild('list_city').numItems = this.cities.length;
    this.updateChoice();
  }

  /** What the legion would keep without the selected cities: dominion points, their limit and the territory level. */
  private valuesAfterwards(): [dominate: number, most: number, level: number] {
    const lostPoints = this.cities
      .filter(({ m_nCityID }) => this.chosen.has(m_nCityID))
      .reduce((sum, { m_temCity }) => sum + (m_temCity?.dominate ?? 0), 0);
    const pointsLeft = CityData.getDominateNum() - lostPoints;
    return [pointsLeft, CityData.getMaxDominateNum(), LegionData.getNowTZlevel(pointsLeft)];
  }

  /** Shows how many cities are selected, and what the legion keeps without them. */
  private updateChoice(): void {
    const { view, ownCities, chosen } = this;
    view.getChild('btn_all').selected = chosen.size === ownCities.length;
    view.getChild('text_desc').text = TemplateReader.getLanguageById2(AFTERWARDS_TEXT, ...this.valuesAfterwards());
    view.getChild('text_num').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, chosen.size, ownCities.length);
  }

  /** Shows a city, which a tap selects. A city that the legion has lost meanwhile is grey. */
  private drawCity(index: number, item: UiButton<'Legion/win_giveup.list_city_item'>): void {
    const city = this.cities[index];
    const { m_nCityID: id, m_temCity } = city;
    item.grayed = !city.isMyLegion();
    item.name = `city_${id}`;
    item.getChild('lod_city').url = castlePicture(city);
    item.getChild('text_time').text = TemplateReader.getLanguageById2(Text.DOMINION, m_temCity?.dominate);
    item.getChild('text_name').text = m_temCity?.name ?? '';
    item.getChild('text_city_id').text = String(id);
    item.selected = this.chosen.has(id);
    item.offAll(this);
    item.onClick(this, () => {
      if (!this.chosen.delete(id)) this.chosen.add(id);
      this.updateChoice();
    });
  }

  /** Gives up the selected cities after a question that says what the legion keeps. */
  private askForConfirmation(): void {
    const chosenCities = [...this.chosen];
    if (!chosenCities.length) return;
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(Text.ASK_GIVE_UP_CITY, ...this.valuesAfterwards()),
      // The question closes when the values in its text change, for example because another officer has given up a
      // city.
      about: () => this.valuesAfterwards().join(),
      okHandler: Callback.of(null, () => {
        if (!isWarTime()) return;
        const mayGiveUpCities = LegionData.inst.factionJudge('drop');
        if (!mayGiveUpCities) {
          prompt(Text.MAY_NOT_GIVE_UP);
          return;
        }
        for (const cityID of chosenCities) LegionLogic.sendGiveUp({ cityID });
        this.closeInterface();
      }),
    });
  }
}
