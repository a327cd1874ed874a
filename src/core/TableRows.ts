/** The row type of every table by its name. The content build writes the members (src/generated/tables.d.ts). */
export interface TableRows {}

/** The row type of every table by its file name, which `TemplateReader` uses. The content build writes the members. */
export interface TableFiles {}

/** The ids of the tables whose rows are named in code. The content build writes the members. */
export interface TableIds {}
