import type { SettingId } from './settings';
import { TemplateReader } from './TemplateReader';

/** A setting as a number. An empty setting gives 0. */
export const numberSetting = (id: SettingId): number => Number(TemplateReader.getGameConfig(id));
