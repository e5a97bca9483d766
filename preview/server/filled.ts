type Filled<Fields> = { [Field in keyof Fields]?: Exclude<Fields[Field], undefined> };

/** The fields of an answer that say something. The community server leaves out texts and lists that are empty. */
export const filled = <Fields extends object>(fields: Fields): Filled<Fields> =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) =>
      Array.isArray(value) ? value.length : value !== '' && value !== undefined,
    ),
  ) as Filled<Fields>;
