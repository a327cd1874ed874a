import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CLAIMABLE, OPEN, TAKEN } from '../../tasks/TaskData';
import { TaskLogic } from '../../tasks/TaskLogic';
import { TaskType } from '../../tasks/TaskType';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { WorldMapLogic } from '../../worldmap/WorldMapLogic';
import { ChapterBlocks } from './ChapterBlocks';
import { passedShare } from './missionRules';

const { API } = Proto;
const MISSIONS = 2;
const UNKNOWN = -1;

/** Page of the first chapter: rewards for conquering the cities of the campaign. */
export class ServerMissionHero extends Page<'Rise/Rise_Hero'> {
  private readonly blocks: ChapterBlocks;
  private cities: RowOf<typeof TemplateReader.CITY_REWARDS>[] = [];
  /** Number of players who have conquered each city. */
  private readonly counts = new Map<number, number>();

  constructor(chapter = 1) {
    super('Rise/Rise_Hero');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter, true);
    const list = view.getChild('lst_city');
    list.setVirtual();
    list.setRenderer(this, this.drawCity);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    const next = this.cities.findIndex(({ id }) => stateOf(id) !== TAKEN);
    this.view.getChild('lst_city').scrollToView(Math.max(0, next - 1), false, true);
    WorldMapLogic.sendGetCrossNum(this.cities.map(({ target }) => target).join());
    GameEventManager.on(GameEventType.TASK_UPDATE, this, this.update);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetCrossNumReq, this, this.onCounts);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }

  private update(): void {
    this.cities = TemplateReader.getTemplateArray(TemplateReader.CITY_REWARDS);
    this.view.getChild('lst_city').numItems = this.cities.length;
    this.blocks.draw(MISSIONS);
  }

  private onCounts({ nums }: Reply<'ProtoInstance_InstanceGetCrossNumReq'>): void {
    for (const [city, count] of Object.entries(nums)) this.counts.set(Number(city), count);
    this.view.getChild('lst_city').numItems = this.cities.length;
  }

  private drawCity(index: number, item: UiOf<'Rise/Rise_Hero.lst_city_item'>): void {
    const { id, target, num, rewards } = this.cities[index];
    const state = stateOf(id);
    const isLast = index === this.cities.length - 1;
    item.name = `city_${id}`;
    item.setPage('c_style', index % 2);
    item.setPage('c_end', isLast);
    item.setPage('c_process', !isLast && state > OPEN && stateOf(id + 1) === OPEN ? 0 : 1);
    item.setPage('c_state', Math.max(OPEN, state));
    const slot = item.getChild('com_rewards');
    ComSlot.setComSlot(slot, rewards).setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, () => {
      const [type, reward] = rewards.split(':');
      if (stateOf(id) === CLAIMABLE) TaskLogic.sendServerMissionReward(TaskType.City, id);
      else ComSlot.ShowItemInfo(Number(type), reward);
    });
    const picture = item.getChild('lod_city');
    picture.url = ResConfig.getCityIconByID(target);
    picture.offAll(this);
    picture.onClick(this, () => goToCity(target));
    item.getChild('text_cityname').text = cityName(target);
    const head = item.getChild('com_playerhead').getChild('com_herohead');
    head.getChild('loader_content').url = ResConfig.getHeroHeadUrl(CharData.getHeadId);
    item.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.DONE_BY,
      `${passedShare(this.counts.get(target) ?? 0, num)}%`,
    );
  }
}

const stateOf = (city: number) => TaskLogic.getTaskData(TaskType.City, city)?.nStatus ?? UNKNOWN;

function goToCity(city: number): void {
  const { PanelManage, SceneManage, WorldMap } = ManageBasis;
  PanelManage.hideAllNoMainUI();
  const goal = WorldMapData.JudgeCityJump(city) ? city : WorldMapData.getMaxCityId();
  SceneManage.changeScene(
    SceneType.WMAP,
    false,
    Callback.of(null, () => WorldMap.MapMoveToCity(goal)),
  );
}
