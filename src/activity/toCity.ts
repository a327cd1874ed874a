import { ManageBasis } from '../core/ManageBasis';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';

/** Shows a city on the world map, and closes the window `from`. */
export function toCity(city: number, from: ComponentBasis): void {
  ManageBasis.PanelManage.Jump('3:0', `close:1,city:${city}`, from);
}
