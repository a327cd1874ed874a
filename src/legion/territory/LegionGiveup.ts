import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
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
      const all = view.getChild('btn_all').selected;
      this.chosen.clear();
      if (all) for (const { m_nCityID } of this.ownCities) this.chosen.add(m_nCityID);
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

  /** The listed cities that the legion still holds. */
  private get ownCities(): CityCellData[] {
    return this.cities.filter((city) => city.isMyLegion());
  }

  private update(): void {
    const { view } = this;
    const points = ({ m_temCity }: CityCellData) => m_temCity?.dominate ?? 0;
    const now = [...CityData.inst.getAllCity().values()]
      .filter((city) => city.isMyLegion() && CityData.isNormalCity(city.m_nCityID))
      .sort((a, b) => points(b) - points(a) || a.m_nCityID - b.m_nCityID);
    this.cities = keepRows(this.cities, now, ({ m_nCityID }) => m_nCityID);
    const ownIds = new Set(now.map(({ m_nCityID }) => m_nCityID));
    for (const id of this.chosen) if (!ownIds.has(id)) this.chosen.delete(id);
    view.setPage('c_num', now.length ? 0 : 1);
    view.getChild('list_city').numItems = this.cities.length;
    this.estimate();
  }

  private valuesAfterwards(): [dominate: number, most: number, level: number] {
    const lost = this.cities
      .filter(({ m_nCityID }) => this.chosen.has(m_nCityID))
      .reduce((sum, { m_temCity }) => sum + (m_temCity?.dominate ?? 0), 0);
    const dominionLeft = CityData.getDominateNum() - lost;
    return [dominionLeft, CityData.getMaxDominateNum(), LegionData.getNowTZlevel(dominionLeft)];
  }

  private estimate(): void {
    const { view, ownCities: held, chosen } = this;
    view.getChild('btn_all').selected = chosen.size === held.length;
    view.getChild('text_desc').text = TemplateReader.getLanguageById2(AFTERWARDS_TEXT, ...this.valuesAfterwards());
    view.getChild('text_num').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, chosen.size, held.length);
  }

  private drawCity(index: number, item: UiButton<'Legion/win_giveup.list_city_item'>): void {
    const city = this.cities[index];
    const { m_nCityID: id, m_temCity } = city;
    item.grayed = !city.isMyLegion();
    item.name = `city_${id}`;
    item.getChild('lod_city').url = ResConfig.getCityIconByID(id, 'own');
    item.getChild('text_time').text = TemplateReader.getLanguageById2(Text.DOMINION, m_temCity?.dominate);
    item.getChild('text_name').text = m_temCity?.name ?? '';
    item.getChild('text_city_id').text = String(id);
    item.selected = this.chosen.has(id);
    item.offAll(this);
    item.onClick(this, () => {
      if (!this.chosen.delete(id)) this.chosen.add(id);
      this.estimate();
    });
  }

  private askForConfirmation(): void {
    const ids = [...this.chosen];
    if (!ids.length) return;
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(Text.ASK_GIVE_UP_CITY, ...this.valuesAfterwards()),
      // The question closes when the values in its text change, for example because another officer has given up a
      // city.
      about: () => this.valuesAfterwards().join(),
      okHandler: Callback.of(null, () => {
        if (!isWarTime()) return;
        if (!LegionData.inst.factionJudge('drop')) {
          prompt(Text.MAY_NOT_GIVE_UP);
          return;
        }
        for (const cityID of ids) LegionLogic.sendGiveUp({ cityID });
        this.closeInterface();
      }),
    });
  }
}
