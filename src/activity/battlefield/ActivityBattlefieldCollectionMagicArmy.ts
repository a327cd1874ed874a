import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { WorldMapLogic } from '../../worldmap/WorldMapLogic';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { type ActivityRow, firstRows } from '../activityRows';
import { isNotice } from '../runningActivities';
import { toCity } from '../toCity';
import type { BattlefieldCollectionParam } from './BattlefieldCollectionParam';
import { BattlefieldPage } from './BattlefieldPage';

const CITIES_LEFT_TEXT = 108374;
const ABOUT_CITIES_TEXT = 9900161;
const UNKNOWN = -1;

/** Rewards for clearing campaign cities (winning all stages of a city). */
export class ActivityBattlefieldCollectionMagicArmy extends BattlefieldPage<'ActivityOpen/ThreadMission'> {
  /** Number of players who have cleared each city, by city id. */
  private readonly counts = new Map<number, number>();

  constructor() {
    super('ActivityOpen/ThreadMission');
    const help = this.view.getChild('btn_tips1');
    help.onClick(this, () => explain(ABOUT_CITIES_TEXT, help));
    this.view.getChild('lst_city').setRenderer(this, this.onRenderItemItem);
  }

  override onDisplay(record: BattlefieldCollectionParam): boolean {
    if (!super.onDisplay(record)) return false;
    const { rows } = this;
    const next = rows.findIndex(({ id }) => this.getItemStatus(id) !== CLAIMED);
    this.view.getChild('lst_city').scrollToView(Math.max(next - 1, 0));
    GameEventManager.onMsg(Proto.API.ProtoInstance_InstanceGetCrossNumReq, this, this.eventGetCrossNum);
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    WorldMapLogic.sendGetCrossNum(this.rows.map(({ target }) => target).join(','));
  }

  private eventGetCrossNum({ nums }: Reply<'ProtoInstance_InstanceGetCrossNumReq'>): void {
    for (const [city, count] of Object.entries(nums)) this.counts.set(Number(city), count);
    this.binding.update();
  }

  refresh(): void {
    const { rows, running } = this;
    const next = rows.find(({ id }) => this.getItemStatus(id) === WAITING);
    if (running)
      this.view.getChild('text_ing').text = next
        ? TemplateReader.getLanguageById2(CITIES_LEFT_TEXT, Number(next.target) - WorldMapData.getMaxCityClearanceId())
        : '';
    this.view.getChild('lst_city').numItems = rows.length;
  }

  /** State of the reward for a city. After the event, only cities that were cleared before its end count. */
  getItemStatus(id: number): number {
    const { running } = this;
    if (running) return running.mapItem.get(id)?.status ?? UNKNOWN;
    if (isNotice(this.binding.m_activityId)) return UNKNOWN;
    const city = WorldMapData.WCityDataS.get(Number(this.rows.find((row) => row.id === id)?.target));
    if (!city?.passValid) return UNKNOWN;
    return city.passtime <= this.endTime ? CLAIMED : WAITING;
  }

  private get endTime(): number {
    const { activity } = this.binding;
    const part = activity && firstRows(activity).find(({ define }) => Number(define) === this.actDefineID);
    const plans = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_PLAN);
    const plan = plans.find(({ define }) => define === this.actDefineID);
    return part && plan ? activity.startTime + Number(part.time) + plan.time : 0;
  }

  private onRenderItemItem(index: number, item: UiOf<'ActivityOpen/ThreadMission.lst_city_item'>): void {
    const { rows } = this;
    const row = rows[index];
    const status = this.getItemStatus(row.id);
    const isLast = index === rows.length - 1;
    const isHere = !isLast && status > WAITING && this.getItemStatus(rows[index + 1].id) <= WAITING;
    const city = Number(row.target);
    item.name = `city_${row.id}`;
    item.setPage('c_style', index % 2);
    item.setPage('c_end', isLast);
    item.setPage('c_process', isHere ? 0 : 1);
    item.setPage('c_state', Math.max(status, WAITING));
    const reward = item.getChild('com_rewards');
    ComSlot.setComSlot(reward, String(row.rewards)).setOnClick(false);
    reward.showRedPoint(status === CLAIMABLE);
    item.offAll(this);
    item.onClick(this, this.onClickRow, [row]);
    const picture = item.getChild('lod_city');
    picture.url = ResConfig.getCityIconByID(city);
    picture.offAll(this);
    picture.onClick(this, (info: PointerInfo) => {
      info.stop();
      this.onClickCity(city);
    });
    item.getChild('text_cityname').text = cityName(city);
    PlayerHeadFrameLogic.updateHead(item.getChild('com_playerhead').getChild('com_herohead'));
    const count = this.counts.get(city);
    item.getChild('text_num').text = count === undefined ? '' : TemplateReader.getLanguageById2(Text.DONE_BY, count);
  }

  private onClickRow({ id, rewards }: ActivityRow): void {
    const { running } = this;
    if (running && this.getItemStatus(id) === CLAIMABLE) {
      ActivityLogic.sendGetReward(running.activityId, id);
      return;
    }
    const [type, thing, count] = String(rewards).split(':').map(Number);
    ComSlot.ShowItemInfo(type, thing, count);
  }

  private onClickCity(city: number): void {
    const goal = WorldMapData.JudgeCityJump(city) ? city : WorldMapData.getMaxCityId();
    this.leave();
    toCity(goal, this);
  }

  protected showTime(text: string): void {
    this.view.getChild('text_time').text = text;
  }
}
