import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import type { BuildCreateListWindowData } from './panelRecords';
import { buildingsFor, isSeasonPlace, ConditionKind } from './rules';

interface Entry {
  id: number;
  curValue: number;
  maxValue: number;
  lockDes: string;
  lockBuildID: number;
}

/** Window with the buildings that can be built on an empty plot. */
export class BuildCreateListWindow extends QF_Window<'Home/BuildCreateListLayer'> {
  private record: BuildCreateListWindowData | null = null;
  private entries: Entry[] = [];
  private readonly list = this.view.getChild('list_build_list');

  constructor() {
    super('Home/BuildCreateListLayer');
    this.list.setRenderer(this, this.onRender);
    this.list.on('clickitem', this, this.onChoose);
  }

  override onDisplay(record: BuildCreateListWindowData | null = null): boolean {
    super.onDisplay(record);
    if (!record?.data) return false;
    this.record = record;
    const { place } = record.data;
    const season = !!ManageBasis.CrossServerLogic?.isCrossService();
    const seasonal = season && isSeasonPlace(place);
    this.entries = buildingsFor(place, season).map((id) => entryOf(id, seasonal));
    if (!seasonal)
      this.entries.sort(
        (a, b) => Number(!!a.lockDes) - Number(!!b.lockDes) || Number(isFull(a)) - Number(isFull(b)) || a.id - b.id,
      );
    this.list.numItems = this.entries.length;
    this.list.scrollToView(
      Math.max(
        this.entries.findIndex(({ id }) => id === record.targetBuildID),
        0,
      ),
    );
    return true;
  }

  private onRender(index: number, row: UiObject): void {
    const item = row as UiOf<'Home/BuildCreateListLayer.list_build_list_item'>;
    const entry = this.entries[index];
    const building = TemplateReader.getTemplateById(TemplateReader.BUILD, entry.id);
    item.name = `building_${entry.id}`;
    item.data = entry;
    item.setPage('c_state', entry.id === this.record?.targetBuildID);
    item.getChild('lod_icon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, entry.id);
    item.getChild('txt_name').text = building?.name ?? '';
    item.getChild('txt_des').text = Number(building?.desc)
      ? TemplateReader.getLanguageById(Number(building?.desc) as TextId)
      : '';
    const tip =
      entry.lockDes || (entry.maxValue && isFull(entry) ? TemplateReader.getLanguageById(Text.LIMIT_REACHED) : '');
    Object.assign(item.getChild('txt_tip'), {
      text: tip,
      visible: !!tip && entry.curValue < BuildData.getBuildCreateValue(entry.id, true),
    });
    Object.assign(item.getChild('bar_build'), { max: entry.maxValue, value: entry.curValue });
    Object.assign(item.getChild('txt_value'), {
      text: ComFunConfig.frameColorCurrAndMax(entry.curValue, entry.maxValue),
      visible: entry.maxValue > 0,
    });
    const go = item.getChild('btn_ok');
    go.visible = !!entry.lockDes;
    go.offClick(this, this.onGo);
    go.onClick(this, this.onGo, [entry.lockBuildID]);
  }

  private onGo(buildId: number, event: PointerInfo): void {
    event.stop();
    this.closeInterface();
    GameEventManager.event(GameEventType.BUILD_OPEN_BUILD_UPLEVEL, buildId);
  }

  private onChoose(item: UiObject): void {
    const entry = item.data as Entry;
    const land = this.record?.data;
    if (isFull(entry) || !land) return;
    this.closeInterface();
    openPanel(PanelManageIdx.BUILD_UPLEVEL_DLG, { id: entry.id, landID: land.landID });
    guideDone();
  }
}

const isFull = ({ curValue, maxValue }: Entry) => curValue >= maxValue;

function entryOf(id: number, isFree: boolean): Entry {
  const entry: Entry = {
    id,
    curValue: BuildData.getBuildValue(id),
    maxValue: BuildData.getBuildCreateValue(id),
    lockDes: '',
    lockBuildID: 0,
  };
  if (entry.curValue || isFree) return entry;
  for (const condition of BuildData.getBuildUpLevelNeedItemEx(0, id, 1)) {
    if (condition.type !== ConditionKind.BUILDING || condition.ok) continue;
    entry.lockDes = TemplateReader.getLanguageById2(Text.NEEDS_BUILDING, condition.buildName, condition.need_value);
    entry.lockBuildID = condition.id;
  }
  return entry;
}
