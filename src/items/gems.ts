import { TemplateReader } from '../core/TemplateReader';

const KINDS = 100405;

/** The kinds of gems in the order of their sockets. */
export const gemKinds = () => TemplateReader.getGameConfig(KINDS).split(',').map(Number);
/** Table row with the next level of a gem, and with the price to make the gem itself. */
export const gemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.STONECOMBINE, id);
