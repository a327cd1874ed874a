import type { ComPublicData } from '../core/ComPublicData';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CityData } from './CityData';
import type { CityRow } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';
import { showCity } from './goToCity';

/** Window with the cities that pay a regular bonus once the player has won all their campaign stages. */
export class WMapCitybonus extends QF_Window<'WolrdMap/WMapCityReward'> {
  private readonly cities = TemplateReader.getTemplateArray(TemplateReader.CITY).filter((row) => row.citybonus);
  private cleared = 0;

  constructor() {
    super('WolrdMap/WMapCityReward');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg('img_cityreward_bg');
    view.getChild('lod_btn_bg').url = ResConfig.getActivityOpenBg('img_di1');
    view.getChild('lod_title').url = ResConfig.getActivityOpenBg('img_cityreward_title');
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_getall').onClick(this, this.onClicReceiveReward, ['']);
    const list = view.getChild('list_item');
    list.setVirtual();
    list.setRenderer(this, this.onRendererCity);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    const first = this.cities.findIndex((city) => city.id > this.cleared || CityData.inst.isReceiveReward(city.id));
    if (!record?.isBack()) this.view.getChild('list_item').scrollToView(Math.max(0, first), false, true);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, this.update);
    return true;
  }

  private update(): void {
    this.cleared = WorldMapData.getMaxCityClearanceId();
    this.view.setPage('c_getall', this.cleared >= numberSetting(Setting.COLLECT_ALL_FROM_CITY));
    this.updateTime();
  }

  private updateTime(): void {
    this.view.getChild('list_item').numItems = this.cities.length;
    const waits = this.cities.some((city) => CityData.inst.isReceiveReward(city.id));
    const collectAll = this.view.getChild('btn_getall');
    collectAll.enabled = waits;
    collectAll.setPage('c_ani', waits);
  }

  private stateOf(index: number): number {
    const id = this.cities[index].id;
    if (id <= this.cleared) return CityData.inst.isReceiveReward(id) ? 1 : 2;
    return index === 0 || this.cities[index - 1].id <= this.cleared ? 0 : 3;
  }

  private onRendererCity(index: number, row: UiOf<'WolrdMap/WMapCityReward.list_item_item'>): void {
    const city = this.cities[index];
    const id = city.id;
    const state = this.stateOf(index);
    row.setPage('c_type', state);
    row.setPage('c_level', city.cityType - 1);
    row.getChild('log_bg').url = ResConfig.getActivityOpenBg(
      state === 0 || state === 3 ? 'img_couplepic1' : 'img_couplepic2',
    );
    row.getChild('text_number').text = String(id);
    row.getChild('text_city').text = city.name;
    row.getChild('lod_city').icon = ResConfig.getResCityIcon(city.cid, city.cityType);
    row.getChild('text_get_time').text = ComFunConfig.frameTime(
      Math.max(0, CityData.inst.getNextReceiveRewardTime(id) - CharData.time),
    );
    const rewards = this.rewardsOf(city);
    const list = row.getChild('lst_win');
    list.setRenderer(this, (place: number, slot: UiComponent) => ComSlot.setComSlot(slot, rewards[place]));
    list.numItems = rewards.length;
    for (const [name, run, values] of [
      ['btn_get', this.onClicReceiveReward, [String(id)]],
      ['btn_go', this.onClicJumpCity, []],
    ] as const) {
      const button = row.getChild(name);
      button.offAll(this);
      button.onClick(this, run, [...values]);
    }
  }

  private rewardsOf(city: CityRow): string[] {
    const times = this.getRewardNum(city);
    return city.citybonus.split(',').map((reward) => {
      const [type, id, count] = reward.split(':');
      return `${type}:${id}:${Number(count) * times}`;
    });
  }

  /** Number of whole periods since the bonus was last collected, up to a limit. */
  getRewardNum(city: CityRow): number {
    const since = CityData.bonusSign(city.id);
    if (!since || city.id > this.cleared) return 1;
    const passed = Math.min(CharData.time - since, numberSetting(Setting.LONGEST_CITY_BONUS));
    return Math.max(1, Math.floor(passed / city.bonuscd));
  }

  /** Collects the bonus of one city, or of all cities if `city` is empty. */
  private onClicReceiveReward(city: string): void {
    ManageBasis.PlayerLogic.sendPlayerComRwdSign('cityPass', city);
  }

  private onClicJumpCity(): void {
    this.closeInterface();
    showCity(WorldMapData.getMaxCityId());
  }
}
