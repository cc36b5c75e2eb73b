/** Where things lie, as the main process tells it through the environment. */
export interface Places {
  /** The installed program. */
  programFolder: string;
  programVersion: string;
  /** The built page. */
  pageFolder: string;
  configFolder: string;
  /** The store's database and what else this till keeps. */
  dataFolder: string;
}

export const placesFrom = (environment: NodeJS.ProcessEnv): Places => {
  const told = (name: string) => {
    const value = environment[name];
    if (!value) throw new Error(`${name} is not set`);
    return value;
  };
  return {
    programFolder: told('TILL_ROOT'),
    programVersion: told('TILL_VERSION'),
    pageFolder: told('TILL_PAGE'),
    configFolder: told('TILL_CONFIG'),
    dataFolder: told('TILL_DATA'),
  };
};
