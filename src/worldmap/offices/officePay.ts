import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { type IncomeLine, incomeLines } from '../seatRules';
import type { OfficeTemplate } from './offices';

// What an office pays (`incomeOf`), the lists that show it, and the animation of the collected pay.

const cities = () => ManageBasis.CityData;
const EACH_MINUTE_TEXT = 503100;
/** The only page of the controller `c_icon`. */
const FIRST_PAGE = 0;

/** Pay per minute, by source, that the player would get in an office of the city. */
export function incomeOf(cityId: number, post: OfficeTemplate | undefined): IncomeLine[] {
  const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, CharData.PosLv);
  const favourId = cities().CitySimpleInfos[cityId - 1]?.grace ?? 0;
  const favour = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, favourId);
  const isCityOfOwnLegion = cities().getCityInfo(cityId)?.isMyLegion();
  return incomeLines({
    money: post?.money,
    rank: rank?.money,
    favour: favour?.money,
    legion: isCityOfOwnLegion ? TemplateReader.getGameConfig(Setting.LEGION_PAY) : '',
  });
}

export type IncomeItem = UiOf<'Common/row_officer_income'>;

/** Fills a list with the sources of an officer's pay, one per line. */
export function showIncome(list: UiList<IncomeItem>, lines: readonly IncomeLine[]): void {
  list.data = lines.map(({ reward, source }) => `${reward}|${source}`);
  list.itemRenderer = onCityOfficerRenderer;
  list.numItems = lines.length;
}

/** Draws one line of pay per minute, with its source. The `data` of the list holds "reward|source". */
export function onCityOfficerRenderer(index: number, item: IncomeItem): void {
  const [reward, source = 0] = (item.parent!.data as string[])[index].split('|');
  showPay(item, reward, Number(source), TemplateReader.getLanguageById2(EACH_MINUTE_TEXT, shortCount(reward)));
}

/** Count of a reward ("type:item:count"), shortened for the screen. */
export const shortCount = (reward: string): string => ComFunConfig.frameValue(Number(reward.split(':')[2]));

/** Draws an item of an officer's pay. `source` says for what it is paid, and selects an icon. */
export function showPay(item: IncomeItem, reward: string, source: number, text: string): void {
  item.setPage('c_state', source);
  item.setPage('c_icon', FIRST_PAGE);
  ComSlot.setComSlot(item.getChild('icon'), reward, false);
  item.getChild('title').text = text;
}

const MS_BETWEEN_ITEMS = 300;

/**
 * Animates the collected pay, which flies from the button to the counters of the player's stock. `rewards`:
 * "type:item:count,…".
 */
export function animatePay(rewards: string): void {
  const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAP_CITY_OFFICER);
  rewards.split(',').forEach((reward, i) => {
    const item = reward.split(':')[1];
    const counter = reward ? panel?.view.findChild(`com_res_${item}`) : null;
    if (!counter) return;
    const flight = { data: reward, dropCom: panel!.m_Add, targetCom: counter, delay: MS_BETWEEN_ITEMS * i };
    ManageBasis.TweenEffect.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight));
  });
}
