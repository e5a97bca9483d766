type WithoutEmpty<Fields> = { [Field in keyof Fields]?: Exclude<Fields[Field], undefined> };

/** The fields of an answer that are not empty: the community server leaves out empty texts and lists. */
export const withoutEmpty = <Fields extends object>(fields: Fields): WithoutEmpty<Fields> =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) =>
      Array.isArray(value) ? value.length : value !== '' && value !== undefined,
    ),
  ) as WithoutEmpty<Fields>;
