module.exports = (api) => {
  const test = api.env('test');
  return {
    presets: ['babel-preset-expo'],
    // Jest has no loader for import(); everywhere else it splits the bundle.
    plugins: test ? ['@babel/plugin-transform-dynamic-import'] : [],
  };
};
