// A release build analyses every library, and runs out of the memory that React Native's template gives Gradle.
const { AndroidConfig, withGradleProperties } = require('expo/config-plugins');

const MEMORY = '-Xmx4096m -XX:MaxMetaspaceSize=1536m';

module.exports = (config) =>
  withGradleProperties(config, (mod) => {
    AndroidConfig.BuildProperties.updateAndroidBuildProperty(mod.modResults, 'org.gradle.jvmargs', MEMORY);
    return mod;
  });
